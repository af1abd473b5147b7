/*
 * Sets the heart's sprite and colour together on each call, so that an icon used again for another
 * product keeps nothing of its former state.
 */
#include "screens/store/BookmarkIcon.h"

#include "core/util/ImageExtensions.h"
#include "data/MainUIAtlas.h"
#include "ui/widget/AtlasManager.h"

void BookmarkIcon::Show(engine::Image& heart, bool liked) {
    auto& atlas = *AtlasManager::Instance;
    CoreExtensions::ImageExtensions::SetSprite(heart, *atlas.MainUIAtlas,
                                               liked ? MainUIAtlas::LikeOn : MainUIAtlas::LikeOff,
                                               liked ? atlas.LikeOnColor : atlas.LikeOffColor);
}
