// The settings of one build: versions, ids at the outside services, and which servers it talks to. Everybody reads them
// as BuildManager::Instance->BuildInfo.
#pragma once

#include <memory>
#include <string>

#include "engine/scene/Component.h"

enum class LoadLocation {
    QRV = 0,            // the makers' own server
    FIREBASE_TEST = 1,  // cloud storage, test project
    FIREBASE = 2,
    AWS_DEV = 4,  // the bundle host, and one of the contest server's stages
    AWS_STAGE = 8,
    AWS_PRODUCTION = 16
};

struct AdmobAdUnitIdInfo {
    DESCRIBED(AdmobAdUnitIdInfo)
    std::string BasicInterstitial, BasicReward;
};

struct BuildInfo {
    DESCRIBED(BuildInfo)
    std::string SkinName, ProjectSkinId;
    std::string AppCode;
    std::string ApplicationVersion;
    std::string EditorDatabaseVersion;  // of the catalogue, in developer mode
    std::string ApplicationName;
    int BundleVersionCode = 0;
    std::string BuildVersion;
    std::string DisplayName, PackageName;
    std::string AdMobAppId, PolljoyAppId, AppsFlyerId;
    ::AdmobAdUnitIdInfo AdmobAdUnitIdInfo;
    ::LoadLocation LoadLocation = ::LoadLocation::QRV;           // of catalogue databases and assets
    ::LoadLocation ContestServerLocation = ::LoadLocation::QRV;  // of the contest server
};

enum class PlatfromType { None = 0, Android, iOS, Amazon };

// Stands in the first scene, before everything that asks for a server. Without values from the scene it takes those of
// the settings file.
class BuildManager : public engine::Component {
    DESCRIBED(BuildManager)
public:
    inline static engine::Ref<BuildManager> Instance;

    ::PlatfromType PlatfromType = ::PlatfromType::None;
    std::shared_ptr<::BuildInfo> BuildInfo;

    void OnCreated() override;
};
