// A page of the tutorial: a film or a picture with a few words.
#pragma once

#include "engine/media/VideoPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/shell/PagerAdapter.h"

// What one page shows. The view reads the texts and calls VideoStarted when its film begins; the
// popup's model listens through OnVideoPlay.
class TutorialElementViewModel : public UICollectionViewModel {
public:
    // Also chooses the statistics event in VideoStarted.
    std::string Title;      // "1", "2", "3"
    std::string ImagePath;  // of the picture or film on the asset host
    std::string Msg;
    engine::Action<> OnVideoPlay;

    static bool IsVideo(const std::string& path);
    void VideoStarted();
    void Init() {}
    // The view's Btn is tied to this, so a tap on the page has no effect.
    void OnBtnClicked() {}
};

class TutorialElementView : public UICollectionView<TutorialElementViewModel> {
    DESCRIBED(TutorialElementView)
public:
    engine::Ref<engine::RectTransform> RT;
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> Title, Msg;
    engine::Ref<engine::RawImage> Image, VideoImage;
    engine::Ref<engine::VideoPlayer> VideoPlayer;

    void Init() override;
    using UICollectionView::SetItemData;
    // A null item is passed to the base class and leaves the controls as they were.
    void SetItemData(std::shared_ptr<TutorialElementViewModel> itemData, int itemIndex) override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void LoadVideo();
    void LoadedVideo(bool success);
    engine::Routine PlayThisURLInVideo(std::string url);
    void OnVideoPlayerError(engine::VideoPlayer& player, const std::string& msg);
    void ReleaseTexture();
    // Null until the first film starts, and again after ReleaseTexture.
    std::shared_ptr<engine::RenderTexture> tempRT_;
};

class TutorialListAdapter : public PagerAdapter<TutorialElementView, TutorialElementViewModel> {};
