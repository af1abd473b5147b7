// The cloud's storage as the folder "storage" in the player's cloud folder.
#include "platform/CloudStorage.h"

#include "engine/file/Files.h"
#include "engine/file/Stream.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalCloudStorage : public CloudStorage {
public:
    Task<> Download(const std::string& path, const std::string& file,
                    std::function<void(const DownloadState&)> progress) override {
        auto source = Files::Below(LocalCloud("storage"), path);
        return Run([path, file, progress, source] {
            if (!source || !Files::Exists(*source)) throw IoError("The cloud's storage has no file " + path);
            FileStream from(*source);
            ReplacingFile to(file);
            DownloadState state{0, from.Length()};
            std::vector<uint8_t> piece(256 * 1024);
            while (size_t count = from.Read(piece.data(), piece.size())) {
                to.Write(piece.data(), count);
                state.BytesTransferred += int64_t(count);
                if (progress) progress(state);
            }
            to.Commit();
        });
    }
};

}  // namespace

std::shared_ptr<CloudStorage> CloudStorage::Open(const std::string&) {
    return std::make_shared<LocalCloudStorage>();
}
