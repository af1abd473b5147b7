// The ten best looks of a contest, side by side in its entry of the home feed.
#pragma once

#include "screens/contest/result/HomeContestResultElementView.h"
#include "screens/shell/PagerAdapter.h"

class HomeElementListAdapter : public PagerAdapter<HomeContestResultElementView, HomeContestResultElementViewModel> {
public:
    // The dots keep their height.
    void UpdateScrollBarLength(float length);
};
