#include "screens/dressup/DressupGuideViewModel.h"

void DressupGuideViewModel::CheckAndEnableTutorial() {}
void DressupGuideViewModel::OnZoomFinished(bool) {}
void DressupGuideViewModel::OnDragX(float) {}
