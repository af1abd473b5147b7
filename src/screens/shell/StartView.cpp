/*
 * Shows the loading screen and starts the work behind it. Init creates the loader, ties the
 * view-model's tasks to it and fills the first half of the bar; only then do the tasks start, and
 * at their end the view-model learns that the game is loaded. FinishInit follows the picture and
 * hooks the moving dots onto the game tick, and OnDestroyed unhooks them.
 */
#include "screens/shell/StartView.h"

#include "core/binding/BindingManager.h"
#include "data/FirstWords.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"
#include "screens/shell/StartLoaderBindAction.h"

using namespace engine;

void StartView::Describe(TypeBuilder<StartView>& type) {
    type.Base<UIView<StartViewModel>>().Marker<ISingletonView>();
    FIELDS(LoadingText, LoadingProgressBarImage, LoadingImage, LoadingStr, Loader);
}

void StartView::Init() {
    UIView::Init();
    // Has to be known before Follow below ties the task list to the loader.
    BindingManager::Instance().Add<StartLoader>(std::make_shared<StartLoaderBindAction>());
    LoadingStr = FirstWords(LoadingStr);
    Loader = std::make_shared<StartLoader>(LoadingProgressBarImage);
    Loader->Progress = 0.5f;
    auto model = ViewModel();
    Follow(MEMBER(*model, LoadTaskDic), MEMBER(*this, Loader), true);
    // The loader is held strongly and the view-model weakly: the tasks can run to their end
    // without the view, but OnGameLoaded is called only on a model that still lives.
    FillTo(LoadingProgressBarImage, 0.5f, 1).OnComplete([loader = Loader, model = std::weak_ptr(model)] {
        loader->Start([model] {
            if (GameManager::Instance) GameManager::Instance->LogWarning("Finish all task");
            if (auto alive = model.lock()) alive->OnGameLoaded();
        });
    });
}

void StartView::FinishInit() {
    // Taken off before it is added again, so that a repeated FinishInit doesn't leave two handlers
    // and double the pace of the dots.
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &StartView::OnTick});
    UIView::FinishInit();
    auto model = ViewModel();
    RegisterBind(model->Bind(this, MEMBER(*model, LoadingImagePath), MEMBER(*this, LoadingImage)),
                 WhileAlive(this, [this](auto&&...) { FitPicture(); }), true);
    if (GameManager::Instance) GameManager::Instance->AddOnGameTick({this, &StartView::OnTick});
}

// As high as the screen, in its own proportions.
void StartView::FitPicture() {
    Texture* picture = LoadingImage ? Live(LoadingImage->GetTexture()) : nullptr;
    if (!picture || picture->Height() == 0) return;
    float height = RectTransform().Height();
    // On a screen 1000 high, a picture of 600 by 1200 becomes 500 by 1000.
    engine::RectOf(*LoadingImage).SetSize({height * float(picture->Width()) / float(picture->Height()), height});
}

void StartView::OnTick() {
    // The index runs 0, 1, 2 and back to 0, which gives one, two and three dots in turn.
    LoadingText->SetText(LoadingStr + std::string(size_t(dotIndex_ + 1), '.'));
    dotIndex_ = (dotIndex_ + 1) % 3;
}

void StartView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &StartView::OnTick});
    UIView::OnDestroyed();
}
