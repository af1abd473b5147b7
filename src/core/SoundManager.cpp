#include "core/SoundManager.h"

#include "engine/base/Common.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

void SoundInfo::Describe(TypeBuilder<SoundInfo>& type) {
    using Described = SoundInfo;
    FIELDS(InfoList);
}
std::shared_ptr<SoundInfo> SoundInfo::ByName(std::string_view folder) {
    std::string path = Content::File(folder);
    if (!Files::FolderExists(path)) return nullptr;
    auto info = std::make_shared<SoundInfo>();
    for (const std::string& file : Files::List(path)) {
        if (Files::Extension(file) != ".ogg") continue;
        auto clip = AudioClip::Load(Files::Join(path, file));
        info->InfoList.Set(clip->name, clip);
    }
    return info;
}

void SoundManager::Describe(TypeBuilder<SoundManager>& type) {
    type.Base<Component>();
    FIELDS(CanPlaySound, SoundInfo, Source, BgMusicSource);
}

static Ref<SoundManager> registered;

SoundManager* SoundManager::Instance() {
    static SoundManager silent;
    return registered ? registered.Get() : &silent;
}
void SoundManager::OnCreated() {
    if (!registered) registered = this;
    if (registered.Get() != this) Destroy(&Owner());
}

void SoundManager::Play(std::string_view tag, bool forcePlay) {
    auto* clip = CanPlaySound && SoundInfo ? SoundInfo->InfoList.Find(tag) : nullptr;
    if (clip && Source && (forcePlay || !Source->IsPlaying())) Source->PlayOneShot(*clip);
}

void SoundManager::PlayBackgroundMusic() {
    if (!BgMusicSource) return;
    if (!CanPlaySound) return BgMusicSource->Stop();
    auto* clip = SoundInfo ? SoundInfo->InfoList.Find(SoundTag::BgMusic) : nullptr;
    if (!clip || BgMusicSource->IsPlaying()) return;
    BgMusicSource->clip = *clip;
    BgMusicSource->Play();
}
