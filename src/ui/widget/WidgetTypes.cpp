/*
 * Hands the shared widget classes to the engine's type registration in one call, so a new one has
 * to be added to this list as well as to the includes.
 */
#include "ui/widget/WidgetTypes.h"

#include "ui/widget/AtlasManager.h"
#include "ui/widget/BasicIconElementView.h"
#include "ui/widget/BubbleAlertView.h"
#include "ui/widget/BubbleText.h"
#include "ui/widget/ChosenColors.h"
#include "ui/widget/ContentSizeFitterEx.h"
#include "ui/widget/CurrencyDisplayView.h"
#include "ui/widget/IndicatorView.h"
#include "ui/widget/SelectButton.h"

void RegisterWidgetTypes() {
    engine::RegisterTypes<AtlasManager, BasicHeaderView, BasicIconElementView, IndicatorView, CurrencyDisplayView,
                          BubbleText, BubbleAlertView, SelectButton, ContentSizeFitterEx, ChosenColors>();
}
