#include "core/ProjectPath.h"

#include "core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"

using namespace engine;

namespace {

struct Servers {
    DESCRIBED(Servers)
    std::string FirebaseStorage, FirebaseDatabase;
    std::string QrvStorage, AwsStorage;
    std::string QrvContest, AwsDevContest, AwsStageContest, AwsProductionContest;
};
void Servers::Describe(TypeBuilder<Servers>& type) {
    FIELDS(FirebaseStorage, FirebaseDatabase, QrvStorage, AwsStorage, QrvContest, AwsDevContest, AwsStageContest,
           AwsProductionContest);
}

std::string persistentDataPath, dataPath;
std::string storagePath, contestServerPath;  // chosen once

}  // namespace

void ProjectPath::SetFolders(std::string persistent, std::string data) {
    persistentDataPath = std::move(persistent);
    dataPath = std::move(data);
    storagePath.clear();
    contestServerPath.clear();
}
std::string ProjectPath::PersistentDataPath() {
    return persistentDataPath.empty() ? Device::PlayerFolder() : persistentDataPath;
}
std::string ProjectPath::DataPath() {
    return dataPath.empty() ? Content::Folder() : dataPath;
}

std::string ProjectPath::SAVE_PATH() {
    return PersistentDataPath() + "/Files/";
}
std::string ProjectPath::StreamingAssetPath() {
    return dataPath.empty() ? Content::File("StreamingAssets") : dataPath + "/StreamingAssets";
}
std::string ProjectPath::InitialBundlePath() {
    return Files::Join(StreamingAssetPath(), "InitialBundle");
}
std::string ProjectPath::GENERATED_PATH() {
    std::string path = PersistentDataPath() + "/Generated/";
    CreateFolders({path});
    return path;
}
std::string ProjectPath::CSVPath() {
    return PathCombine(DataPath(), "sheets/");
}

std::string ProjectPath::STORAGE_PATH() {
    if (storagePath.empty() && BuildManager::Instance) {
        auto servers = Settings::Section<Servers>("Servers");
        switch (BuildManager::Instance->BuildInfo->LoadLocation) {
            case LoadLocation::QRV:
                storagePath = servers.QrvStorage;
                break;
            case LoadLocation::FIREBASE:
                storagePath = servers.FirebaseStorage;
                break;
            case LoadLocation::AWS_DEV:
            case LoadLocation::AWS_STAGE:
            case LoadLocation::AWS_PRODUCTION:
                storagePath = servers.AwsStorage;
                break;
            case LoadLocation::FIREBASE_TEST:
                break;
        }
    }
    return storagePath;
}

std::string ProjectPath::CONTEST_SERVER_PATH() {
    if (contestServerPath.empty() && BuildManager::Instance) {
        auto servers = Settings::Section<Servers>("Servers");
        switch (BuildManager::Instance->BuildInfo->ContestServerLocation) {
            case LoadLocation::QRV:
                contestServerPath = servers.QrvContest;
                break;
            case LoadLocation::FIREBASE:
                Log::Error("FIREBASE PATH NOT SET.");
                break;
            case LoadLocation::AWS_DEV:
                contestServerPath = servers.AwsDevContest;
                break;
            case LoadLocation::AWS_STAGE:
                contestServerPath = servers.AwsStageContest;
                break;
            case LoadLocation::AWS_PRODUCTION:
                contestServerPath = servers.AwsProductionContest;
                break;
            case LoadLocation::FIREBASE_TEST:
                break;
        }
    }
    return contestServerPath;
}

std::string ProjectPath::FIREBASE_STORAGE_PATH() {
    return Settings::Section<Servers>("Servers").FirebaseStorage;
}

bool ProjectPath::IsTestLocation(LoadLocation location) {
    return location != LoadLocation::FIREBASE && location != LoadLocation::AWS_PRODUCTION;
}
bool ProjectPath::IsAWS(LoadLocation location) {
    return location == LoadLocation::AWS_DEV || location == LoadLocation::AWS_STAGE ||
           location == LoadLocation::AWS_PRODUCTION;
}

std::string ProjectPath::PathCombine(const std::string& basePath, std::initializer_list<std::string> parts) {
    if (parts.size() == 0) return basePath;
    std::string path = basePath;
    for (const std::string& part : parts) path = Files::Join(path, part);
    return Replace(path, "\\", "/");
}

void ProjectPath::CreateFolders(const std::vector<std::string>& folders) {
    for (const std::string& folder : folders) {
        try {
            Files::CreateFolders(folder);
        } catch (const std::exception& e) {
            Log::Error(std::string("Exception creating folders:") + e.what());
        }
    }
}

std::unique_ptr<Stream> ProjectPath::CreateFile(const std::string& file) {
    CreateFolders({Files::Folder(file)});
    return std::make_unique<FileStream>(file, FileMode::Create);
}
