/*
 * Lists the build's fields for the engine and fills them when the first BuildManager is created.
 * The mode flags and build values are in place before Instance is set, so whoever finds Instance
 * also finds its BuildInfo.
 */
#include "core/BuildInfo.h"

#include "core/AppMode.h"
#include "core/Settings.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

void AdmobAdUnitIdInfo::Describe(TypeBuilder<AdmobAdUnitIdInfo>& type) {
    FIELDS(BasicInterstitial, BasicReward);
}

void BuildInfo::Describe(TypeBuilder<BuildInfo>& type) {
    FIELDS(SkinName, ProjectSkinId, AppCode, ApplicationVersion, EditorDatabaseVersion, ApplicationName,
           BundleVersionCode, BuildVersion, DisplayName, PackageName, AdMobAppId, PolljoyAppId, AppsFlyerId,
           AdmobAdUnitIdInfo, LoadLocation, ContestServerLocation);
}

void BuildManager::Describe(TypeBuilder<BuildManager>& type) {
    type.Base<Component>();
    FIELDS(PlatfromType, BuildInfo);
}

namespace {
struct ModeSettings {
    DESCRIBED(ModeSettings)
    bool IsEditor = false, IsDevelopmentBuild = false;
};
void ModeSettings::Describe(TypeBuilder<ModeSettings>& type) {
    FIELDS(IsEditor, IsDevelopmentBuild);
}
}  // namespace

void BuildManager::OnCreated() {
    // A later manager takes its whole object with it and leaves the flags and the first one's
    // values untouched.
    if (Instance) return Destroy(&Owner());
    auto mode = Settings::Section<ModeSettings>("Mode");
    AppMode::IsEditor = mode.IsEditor;
    AppMode::IsDevelopmentBuild = mode.IsDevelopmentBuild;
    // The leading :: means the type; inside this class the bare name is the field.
    if (!BuildInfo) BuildInfo = std::make_shared<::BuildInfo>(Settings::Section<::BuildInfo>("Build"));
    Instance = this;
}
