// Every remote file of the game comes through here: catalogues, clothes, pictures, tutorials. Files are kept below the
// save folder under their own names. A kept file is served at once and then compared with the asset host; a missing one
// is fetched, kept and handed over.
//
//   ResourcesManager::Instance->Load("Images/2x/Others/Shop.pvr", [](bool success, auto& name, auto stream) { ... });
#pragma once

#include <deque>

#include "engine/file/Stream.h"
#include "engine/gpu/Texture.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Task.h"
#include "engine/scene/Component.h"

class ResourcesManager : public engine::Component {
    DESCRIBED(ResourcesManager)
public:
    using StreamPtr = std::shared_ptr<engine::Stream>;
    using Request = std::shared_ptr<engine::HttpRequest>;
    // `name` is what Load was called with. The stream is open during the call only; none when there is nothing to read.
    using Loaded = std::function<void(bool success, const std::string& name, const StreamPtr& stream)>;
    using Progress = std::function<void(const std::string& url, int64_t done, int64_t total)>;

    inline static engine::Ref<ResourcesManager> Instance;
    static constexpr int64_t LargestFile = 64 << 20;

    std::string SourcePath;  // of the asset host; the build's download base unless the scene says otherwise
    std::string SavePath;    // of the kept files

    // Her body, her poses and her clothes fit each other only. Those of one body lie in a folder of their own, on the
    // asset host and below the save folder, and no piece outlives its body: "wardrobe/2718281/". Without a folder they
    // lie where their names say.
    std::string Wardrobe() const;
    void SetWardrobe(const std::string& folder);

    // Calls back once the file is there. Returns the request of a file that has to be fetched, so that the caller can
    // abort it; one that ends without an answer from the host never calls back. With `updateImmediately` a kept file
    // that has changed on the host calls back a second time.
    Request Load(const std::string& endPath, Loaded callback, Progress onProgress = nullptr,
                 bool updateImmediately = false);
    // For callers that need the file in its place, not the stream.
    Request Load(const std::string& name, std::function<void(bool success)> callback, Progress onProgress = nullptr,
                 bool updateImmediately = false);
    // For callers that have to go on without the file: a connection that breaks is an answer too.
    Request LoadOrFail(const std::string& name, std::function<void(bool success)> callback,
                       Progress onProgress = nullptr);
    // A JPEG as a texture, named after its file. Calls back on success only.
    void LoadByWebRequest(const std::string& endPath, std::function<void(std::shared_ptr<engine::Texture2D>)> callback);

    bool Exists(const std::string& endPath) const;
    void Delete(const std::string& endPath);
    // Empty for a name that has no place below the save folder.
    std::string GetLocalPath(const std::string& endPath) const;
    // A kept file, by its name below the save folder. From any thread.
    StreamPtr GetStream(const std::string& name) const;

    // A file that the game itself brings along. Without it nothing is called.
    static void LoadFromResources(const std::string& name, const std::function<void(const StreamPtr&)>& callback);

    // Keeps the bytes as a file below the save folder and gives a stream over them. On a phone that is nearly full the
    // oldest pictures make room, and new ones aren't kept: the player's own things need what is left.
    engine::Task<StreamPtr> CreateMemoryStream(const std::string& path,
                                               std::shared_ptr<const std::vector<uint8_t>> bytes,
                                               std::optional<engine::DateTime> writeTime = {}) const;

    // Addresses of downloads that have not succeeded (yet).
    const std::vector<std::string>& DownloadList() const { return downloadingList_; }

    void OnCreated() override;

private:
    // `kept`: the file is in its place.
    using Ended = std::function<void(bool success, const StreamPtr& stream, bool kept)>;
    struct Writing {
        engine::Task<StreamPtr> task;
        std::shared_ptr<const std::vector<uint8_t>> bytes;
        Ended callback;
    };

    std::string Placed(const std::string& name) const;
    Request LoadAny(const std::string& name, Ended callback, Progress onProgress, bool updateImmediately);
    void ServeKept(const std::string& path, const std::string& name, Ended callback, bool updateImmediately);
    Request LoadFromNetwork(const std::string& name, Ended callback, Progress onProgress,
                            std::optional<engine::DateTime> ifModifiedSince, int priority);
    void Finish(const std::string& path, const Ended& callback, bool listed, engine::HttpRequest& request,
                engine::HttpResponse& response);
    void HandOverWritten();
    void LoadTexture(std::function<std::vector<uint8_t>()> read, const std::string& name,
                     std::function<void(std::shared_ptr<engine::Texture2D>)> callback);

    mutable std::mutex wardrobeLock_;
    std::string wardrobe_;
    std::vector<std::string> downloadingList_;
    std::deque<Writing> writing_;  // handed over in the order in which the downloads ended
};
