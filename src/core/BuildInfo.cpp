#include "core/BuildInfo.h"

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

void BuildManager::OnCreated() {
    if (Instance) return Destroy(&Owner());
    if (!BuildInfo) BuildInfo = std::make_shared<::BuildInfo>(Settings::Section<::BuildInfo>("Build"));
    Instance = this;
}
