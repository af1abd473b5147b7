#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "screens/dressup/DressupBackgroundView.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using namespace engine;

// Her in what she wears, before her wall, as the dress-up screen shows her beside a panel of that share of the screen.
static void ShowStage(const std::string& wall, int zoom, int pan, float panel) {
    Open<DressupBackgroundView>([=](DressupBackgroundViewModel& model) { model.Init(wall); });
    auto& characters = *CharacterManager::Instance;
    characters.ShowCharacter(true);
    auto& stage = *characters.OrthographicCameraSetup;
    stage.Camera->rect = {-panel, 0, 1, 1 - 144 / 1920.f};
    stage.SetZoom(zoom);
    stage.SetPan(zoom, pan);
    auto backdrop = UIViewController::Instance()->GetView<DressupBackgroundView>();
    backdrop->OnZoom(zoom, nullptr, .5f);
    backdrop->OnPan(zoom, pan, nullptr, .5f);
}

void AddStageSamples(ViewSampleMap& samples) {
    samples["DressupBackgroundView"] = [] { ShowStage("", 0, 0, 0); };
    samples["DressupBackgroundView.contest"] = [] { ShowStage("Images/2x/Career/fashion/1.etc2.pvr", 0, 0, 0); };
    samples["DressupBackgroundView.face"] = [] { ShowStage("", 2, 0, 0); };
}
