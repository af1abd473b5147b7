// Looks at what was made: she is put together by the game's own importer, dressed, posed and photographed. The
// catalogue's thumbnails are taken here too, all in one light.
#pragma once

#include "assets/efa/archive/EfaBundle.h"
#include "character/import/CharacterComponent.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/PictureFiles.h"

namespace wardrobe {

class Stage {
public:
    // `assets` is the folder of the asset host, with the avatar in it.
    explicit Stage(const std::string& assets);
    ~Stage();

    void Wear(const std::string& file);                       // make-up too
    void Tint(const std::string& kind, engine::Color color);  // "lip_color"
    void TakeOff();
    void Play(const std::string& file);  // a pose or an expression
    void Color(const std::string& material, engine::Color color);
    void Skin(engine::Color color);
    Kovrel::Efa::CharacterComponent& Her() { return *her_; }
    // Where a bone of hers is when she is turned so.
    engine::Vec3 Place(const std::string& bone, float turn);
    // Without her only what she wears is seen.
    void ShowHer(bool on);

    struct View {
        engine::Vec3 at{0, .85f, 0};  // what stands in the middle
        float height = 1.85f;         // metres from the lower to the upper edge
        float turn = 0;               // degrees to her left
        float rise = 0;               // degrees from which one looks down
        engine::Color background{.965f, .945f, .91f, 1};
    };
    engine::Picture Shoot(const View& view, int width, int height);
    // What is seen fills a square with nothing behind it.
    View Fit(View view);

private:
    void Paint(const std::shared_ptr<Kovrel::Efa::MaterialCustomizer>& makeUp);
    std::unique_ptr<Kovrel::Efa::EfaBundle> Open(const std::string& file) const;
    EfaRootComponent* Import(const Kovrel::Efa::EfaBundle& bundle);

    std::string wardrobe_;  // its folder there
    engine::Ref<Kovrel::Efa::CharacterComponent> her_;
    engine::Ref<engine::Camera> camera_;
    std::vector<std::unique_ptr<Kovrel::Efa::EfaBundle>> avatar_, worn_;
    int clips_ = 0;
};

}  // namespace wardrobe
