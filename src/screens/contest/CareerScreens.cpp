/*
 * Registers the views and list adapters of contests and careers in a single call, which has to
 * come before the first template that names one of them is built.
 */
#include "screens/contest/CareerScreens.h"

#include "screens/contest/CareerDetailPanelView.h"
#include "screens/contest/CareerImagePpopupView.h"
#include "screens/contest/CareerInfoPanelView.h"
#include "screens/contest/CareerResultInfoListAdapter.h"
#include "screens/contest/CareerResultPanelView.h"
#include "screens/contest/CareerView.h"
#include "screens/contest/ContestDetailPanelView.h"
#include "screens/contest/ContestImagePpopupView.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestView.h"

void RegisterCareerScreens() {
    engine::RegisterTypes<ContestView, ContestElementView, ContestHeaderElementView>();
    // Rows and their adapters need registering as well as the panels that hold them.
    engine::RegisterTypes<CareerElementView, CareerElementListAdapter, CareerIndicatorElementView,
                          CareerIndicatorElementListAdapter>();
    engine::RegisterTypes<ContestInfoPanelView, ContestDetailPanelView, ContestRequirementElementView>();
    engine::RegisterTypes<CareerInfoPanelView, CareerDetailPanelView, CareerRequirementElementView,
                          CareerHintElementView>();
    // The doubled p belongs to the class names and their headers, so search for them with this
    // spelling.
    engine::RegisterTypes<ContestImagePpopupView, CareerImagePpopupView>();
    engine::RegisterTypes<CareerResultPanelView, CareerResultInfoListAdapter, CareerView>();
}
