/*
 * Fills a tutorial page with its words and then with a picture or a film. A picture is bound to
 * the model's path. A film is fetched if it isn't on the device, and then played into a temporary
 * texture that the player writes and VideoImage shows. That texture is kept for later films and
 * goes back once the view is disabled or destroyed.
 */
#include "screens/shell/TutorialElementView.h"

#include "core/util/ImageExtensions.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/RenderTexture.h"
#include "io/ResourcesManager.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"

using namespace engine;

// Looks for the extension anywhere in the path and in either case, so "Clip.MP4" counts as a film.
bool TutorialElementViewModel::IsVideo(const std::string& path) {
    std::string lower = ToLower(path);
    return lower.find(".mp4") != lower.npos || lower.find(".m4v") != lower.npos;
}

void TutorialElementViewModel::VideoStarted() {
    using Stat = StatisticsService::FirstStat;
    // An event is logged for the titles "1" to "3"; with another title OnVideoPlay is still raised
    // below.
    const char* event = Title == "1"   ? Stat::TUTORIAL_SHOW_VIDEO_1
                        : Title == "2" ? Stat::TUTORIAL_SHOW_VIDEO_2
                        : Title == "3" ? Stat::TUTORIAL_SHOW_VIDEO_3
                                       : nullptr;
    if (event) ServiceManager::Instance()->StatisticsService->LogEvent(event);
    OnVideoPlay();
}

void TutorialElementView::Describe(TypeBuilder<TutorialElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(RT, Btn, Title, Msg, Image, VideoImage, VideoPlayer);
}

void TutorialElementView::Init() {
    UICollectionView::Init();
    Action<engine::VideoPlayer&, const std::string&> onError{this, &TutorialElementView::OnVideoPlayerError};
    // Removed before it is added, so that a repeated Init doesn't report an error twice.
    VideoPlayer->OnError.Remove(onError);
    VideoPlayer->OnError += onError;
}

void TutorialElementView::SetItemData(std::shared_ptr<TutorialElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    // The view may have shown a film for its previous item; VideoImage comes back when the next
    // film starts.
    VideoImage->SetEnabled(false);
    Title->SetText(itemData->Title);
    Msg->SetText(itemData->Msg);
    if (TutorialElementViewModel::IsVideo(itemData->ImagePath)) {
        LoadVideo();
    } else {
        auto fit = [this] {
            CoreExtensions::ImageExtensions::SetNativeSize(*Image, CoreExtensions::ImageAnchor::WIDTH, RT->Width());
        };
        RegisterBind(itemData->Bind(this, MEMBER(*itemData, ImagePath), MEMBER(*this, Image)), fit, true);
    }
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
}

void TutorialElementView::LoadVideo() {
    // Only a reference into the model, so the callback below keeps a copy of its own to compare
    // with.
    const std::string& path = ViewModel()->ImagePath;
    if (ResourcesManager::Instance->Exists(path)) return LoadedVideo(false);
    // The page may have turned in the meantime.
    auto loaded = [this, path](bool success) {
        if (ViewModel() && ViewModel()->ImagePath == path) LoadedVideo(success);
    };
    ResourcesManager::Instance->LoadOrFail(path, WhileAlive(this, loaded));
}

// Whether it was fetched or not: the player says what is wrong with a film that isn't there.
void TutorialElementView::LoadedVideo(bool /*success*/) {
    StartRoutine(PlayThisURLInVideo(ResourcesManager::Instance->GetLocalPath(ViewModel()->ImagePath)));
}

// The address comes by value, because a coroutine can outlive its caller's string.
Routine TutorialElementView::PlayThisURLInVideo(std::string url) {
    if (!tempRT_) tempRT_ = RenderTexture::GetTemporary(360, 540);
    VideoImage->SetTexture(tempRT_);
    VideoPlayer->targetTexture = tempRT_;
    VideoPlayer->url = std::move(url);
    VideoImage->SetEnabled(true);
    VideoPlayer->Play();
    ViewModel()->VideoStarted();
    co_await NextFrame();
}

void TutorialElementView::OnVideoPlayerError(engine::VideoPlayer&, const std::string& msg) {
    Log::Warning(msg);
}

// Player and image let go of the texture before it is returned, as it may then be lent to others.
// The exchange leaves tempRT_ null, so OnDestroyed after OnDisabled finds nothing more to do.
void TutorialElementView::ReleaseTexture() {
    if (!tempRT_) return;
    VideoPlayer->Stop();
    VideoPlayer->targetTexture = nullptr;
    VideoImage->SetTexture(nullptr);
    RenderTexture::ReleaseTemporary(std::exchange(tempRT_, nullptr));
}
void TutorialElementView::OnDisabled() {
    ReleaseTexture();
    UICollectionView::OnDisabled();
}
void TutorialElementView::OnDestroyed() {
    ReleaseTexture();
    Log::Line("Closing TE");
    UICollectionView::OnDestroyed();
}
