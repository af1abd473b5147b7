#include "services/FirebaseStorageService.h"

#include "core/ProjectPath.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"

using namespace engine;

FirebaseStorageService::FirebaseStorageService() : storage_(CloudStorage::Open(ProjectPath::FIREBASE_STORAGE_PATH())) {}

void FirebaseStorageService::Download(const StorageReference& reference, const std::string& savePath,
                                      std::function<void(const DownloadState&)> update,
                                      std::function<void(const Task<>&)> result) const {
    std::string file = savePath.empty() ? Files::Join(ProjectPath::SAVE_PATH(), reference.Path) : savePath;
    storage_->Download(reference.Path, file, std::move(update)).Then([result](const Task<>& download) {
        if (auto error = download.Failure()) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& e) {
                Log::Line(e.what());
            }
        }
        Log::Line("Complete");
        result(download);
    });
}
