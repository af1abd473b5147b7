#include "core/ProjectPath.h"

#include "core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"

using namespace engine;

namespace {

// Addresses by the name of their location.
struct Servers {
    DESCRIBED(Servers)
    OrderedMap<std::string, std::string> Storage, Contest;
};
void Servers::Describe(TypeBuilder<Servers>& type) {
    FIELDS(Storage, Contest);
}
std::string AddressOf(OrderedMap<std::string, std::string> Servers::*table, LoadLocation location) {
    auto servers = Settings::Section<Servers>("Servers");
    const std::string* address = (servers.*table).Find(EnumText(location));
    return address ? *address : "";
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
    if (storagePath.empty() && BuildManager::Instance)
        storagePath = AddressOf(&Servers::Storage, BuildManager::Instance->BuildInfo->LoadLocation);
    return storagePath;
}

std::string ProjectPath::CONTEST_SERVER_PATH() {
    if (contestServerPath.empty() && BuildManager::Instance) {
        LoadLocation location = BuildManager::Instance->BuildInfo->ContestServerLocation;
        contestServerPath = AddressOf(&Servers::Contest, location);
        if (contestServerPath.empty() && location == LoadLocation::FIREBASE) Log::Error("FIREBASE PATH NOT SET.");
    }
    return contestServerPath;
}

std::string ProjectPath::FIREBASE_STORAGE_PATH() {
    return AddressOf(&Servers::Storage, LoadLocation::FIREBASE);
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
