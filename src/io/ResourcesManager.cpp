/*
 * Finds files by name below the save folder and fetches the missing ones from the host. A kept
 * file is opened on the pool, handed over and then compared with the host's by its date; a missing
 * one is requested at once. Answers come to Finish, which has the bytes written on the pool, and
 * HandOverWritten then calls back in the order of the answers. Pictures can go their own way
 * through LoadByWebRequest, which decodes them on the pool and makes the texture on the main
 * thread.
 */
#include "io/ResourcesManager.h"

#include "core/ProjectPath.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

void ResourcesManager::Describe(TypeBuilder<ResourcesManager>& type) {
    type.Base<Component>();
    FIELDS(SourcePath, SavePath);
}

void ResourcesManager::OnCreated() {
    if (!Instance) Instance = this;
    // A second component removes its object. The lines below go through Instance, so they fill in
    // the first one whichever of the two runs them.
    if (Instance.Get() != this) Destroy(&Owner());
    if (Instance->SourcePath.empty()) Instance->SourcePath = ProjectPath::STORAGE_PATH();
    if (Instance->SavePath.empty()) Instance->SavePath = ProjectPath::SAVE_PATH();
    // Others rely on this slash: GetLocalPath appends "Web" directly, and CreateMemoryStream cuts
    // this text off the front of a path.
    if (!Instance->SavePath.ends_with('/')) Instance->SavePath += '/';
}

std::string ResourcesManager::Wardrobe() const {
    // The folder may change on another thread, so readers get a copy made under the lock.
    std::lock_guard hold(wardrobeLock_);
    return wardrobe_;
}
void ResourcesManager::SetWardrobe(const std::string& folder) {
    std::lock_guard hold(wardrobeLock_);
    wardrobe_ = folder;
}
// All archives are the avatar's.
std::string ResourcesManager::Placed(const std::string& name) const {
    // The folder is put directly in front, so it has to bring its own slash: "avatar/" and
    // "hat.efa" give "avatar/hat.efa". Full addresses stay as they are.
    return name.ends_with(".efa") && name.find("://") == name.npos ? Wardrobe() + name : name;
}

// Names come from servers, other players and databases: what they name lies below the save folder. Full addresses have
// a folder of their own there, so that no host can call itself like the folder of the catalogues.
std::string ResourcesManager::GetLocalPath(const std::string& endPath) const {
    std::string name = Replace(Replace(Placed(endPath), "http://", ""), "https://", "");
    bool address = endPath.find("://") != std::string::npos;
    // An empty result means that the name is refused; whoever loads or deletes checks for it.
    return Files::Below(address ? SavePath + "Web" : SavePath, Replace(name, "?", "")).value_or("");
}

bool ResourcesManager::Exists(const std::string& endPath) const {
    return Files::Exists(GetLocalPath(endPath));
}

void ResourcesManager::Delete(const std::string& endPath) {
    std::string path = GetLocalPath(endPath);
    if (!path.empty()) Files::Delete(path);
}

// Looks on disk and doesn't ask the host. A missing file and one that can't be opened both give
// null.
ResourcesManager::StreamPtr ResourcesManager::GetStream(const std::string& name) const {
    auto path = Files::Below(SavePath, Placed(name));
    if (!path || !Files::Exists(*path)) {
        Log::Warning("No file name: " + name + " in local folder");
        return nullptr;
    }
    try {
        return std::make_shared<FileStream>(*path);
    } catch (const std::exception& e) {
        Log::Error(e.what());
        return nullptr;
    }
}

// With `updateImmediately` the callback can run twice: first with the kept file, then with the
// answer of the host. The stream of a kept file is closed once the callback returns, so it must be
// read inside the call.
ResourcesManager::Request ResourcesManager::Load(const std::string& endPath, Loaded callback, Progress onProgress,
                                                 bool updateImmediately) {
    Ended ended;
    if (callback) {
        ended = [endPath, callback](bool success, const StreamPtr& stream, bool) {
            callback(success, endPath, stream);
        };
    }
    return LoadAny(endPath, std::move(ended), std::move(onProgress), updateImmediately);
}
ResourcesManager::Request ResourcesManager::Load(const std::string& name, std::function<void(bool)> callback,
                                                 Progress onProgress, bool updateImmediately) {
    Ended ended;
    // True means that the file is on disk. When the bytes came but couldn't be written, `kept` is
    // false and so is the answer.
    if (callback) ended = [callback](bool success, const StreamPtr&, bool kept) { callback(success && kept); };
    return LoadAny(name, std::move(ended), std::move(onProgress), updateImmediately);
}

// Finish says nothing about a request that broke off, so this waits for its end and reports it. An
// aborted request stays silent. The parameters are values because the routine outlives the call
// that starts it.
static Routine TellIfBroken(ResourcesManager::Request request, std::function<void(bool)> callback) {
    co_await Until(request);
    if (request->State() != HttpState::Finished && request->State() != HttpState::Aborted) callback(false);
}
ResourcesManager::Request ResourcesManager::LoadOrFail(const std::string& name, std::function<void(bool)> callback,
                                                       Progress onProgress) {
    auto request = Load(name, callback, std::move(onProgress));
    // There is no request when the file is kept or the name refused; LoadAny sees to the answer
    // then. `callback` must be set, as the routine calls it untested.
    if (request) StartRoutine(TellIfBroken(request, callback));
    return request;
}

ResourcesManager::Request ResourcesManager::LoadAny(const std::string& name, Ended callback, Progress onProgress,
                                                    bool updateImmediately) {
    std::string path = GetLocalPath(name);
    if (path.empty()) {
        Log::Warning("Refused to load " + name);
        // Posted, so that the callback doesn't run while the caller is still inside Load.
        if (callback) PostToMain([callback] { callback(false, nullptr, false); });
        return nullptr;
    }
    if (!Files::Exists(path)) return LoadFromNetwork(name, std::move(callback), std::move(onProgress), {}, 5);
    ServeKept(path, name, std::move(callback), updateImmediately);
    // Null tells the caller that no download has to be waited for.
    return nullptr;
}

void ResourcesManager::ServeKept(const std::string& path, const std::string& name, Ended callback,
                                 bool updateImmediately) {
    struct Opened {
        StreamPtr stream;
        DateTime time;
    };
    // Opening and asking for the time both touch the disk, so they stay off the main thread.
    auto open = Run([path] { return Opened{std::make_shared<FileStream>(path), Files::WriteTime(path)}; });
    open.ThenOnMain([self = Ref(this), name, callback, updateImmediately](const Task<Opened>& task) {
        // A file that can't be opened is fetched as if it were missing.
        if (self && !task.Succeeded()) return void(self->LoadFromNetwork(name, callback, nullptr, {}, 5));
        const Opened& opened = task.Result();
        // Guarded, so that a callback that throws doesn't skip the closing and the comparison
        // below.
        if (callback) Guarded([&] { callback(true, opened.stream, true); });
        opened.stream->Close();
        // Without `updateImmediately` a newer file is stored silently and serves the next load.
        // With it the callback also hears when the host refuses, so a false can follow a true.
        if (self) self->LoadFromNetwork(name, updateImmediately ? callback : nullptr, nullptr, opened.time, -1);
    });
}

ResourcesManager::Request ResourcesManager::LoadFromNetwork(const std::string& name, Ended callback,
                                                            Progress onProgress,
                                                            std::optional<DateTime> ifModifiedSince, int priority) {
    std::string url = name.find("://") != std::string::npos ? name : SourcePath + Placed(name);
    // The comparison of a kept file isn't listed as a download.
    bool listed = !ifModifiedSince;
    // The place on disk is settled now: changing the wardrobe while the request runs doesn't move
    // the file.
    auto request = HttpRequest::Create(
        url, HttpMethod::Get,
        [self = Ref(this), path = GetLocalPath(name), callback, listed](HttpRequest& done, HttpResponse& response) {
            if (self) self->Finish(path, callback, listed, done, response);
        });
    if (onProgress) {
        // Tells 0 of 1 before anything is sent; the total of 1 lets the receiver divide.
        onProgress(url, 0, 1);
        request->OnProgress = [url, onProgress](HttpRequest&, int64_t done, int64_t total) {
            onProgress(url, done, total);
        };
    }
    if (ifModifiedSince) request->AddHeader("If-Modified-Since", ifModifiedSince->ToHttp());
    // Two requests for one address make one line in the list.
    if (listed && !std::ranges::count(downloadingList_, url)) downloadingList_.push_back(url);
    request->Priority = priority;
    request->LargestBody = LargestFile;
    request->Timeout = 0;  // a large file on a slow line is fine as long as it keeps coming
    request->Send();
    return request;
}

void ResourcesManager::Finish(const std::string& path, const Ended& callback, bool listed, HttpRequest& request,
                              HttpResponse& response) {
    if (request.State() != HttpState::Finished) return;
    // A hotel's log-in page answers for every host; none of the game's files is a page.
    bool page = ToLower(response.GetFirstHeaderValue("Content-Type").value_or("")).starts_with("text/html");
    if (!response.IsSuccess() || page) {
        if (page) Log::Warning("A web page came for " + request.Uri());
        if (callback) callback(false, nullptr, false);
        return;
    }
    if (listed) {
        auto at = std::find(downloadingList_.begin(), downloadingList_.end(), request.Uri());
        if (at != downloadingList_.end()) downloadingList_.erase(at);
    }
    // The host has nothing newer, and ServeKept has already handed over the kept file, so nobody
    // is called. If the file was deleted meanwhile, the work goes on below.
    if (response.StatusCode == 304 && Files::Exists(path)) return;
    if (!response.Data) {
        Log::Line("no data");
        // An answer without a body counts as success, but with a null stream, which callbacks have
        // to expect.
        if (callback) callback(true, nullptr, true);
        return;
    }
    // The host's own time, so that the next comparison doesn't depend on this device's clock.
    std::optional<DateTime> changed;
    // ServeKept sends this time back as If-Modified-Since. Without a readable header the file
    // keeps the time at which it was written.
    if (auto header = response.GetFirstHeaderValue("Last-Modified")) changed = DateTime::TryParse(*header);
    // The bytes stay in the queue beside the task, so they can still be handed over when writing
    // fails.
    writing_.push_back({CreateMemoryStream(path, response.Data, changed), response.Data, callback});
    writing_.back().task.ThenOnMain([self = Ref(this)](const Task<StreamPtr>&) {
        if (self) self->HandOverWritten();
    });
}

void ResourcesManager::HandOverWritten() {
    // Small files may be written sooner than large ones before them. If A and B arrive in this
    // order and B is ready first, B waits; once A is ready, both go out, A first.
    while (!writing_.empty() && writing_.front().task.IsDone()) {
        // Taken out of the queue before the callback runs, which may itself start new loads.
        Writing written = std::move(writing_.front());
        writing_.pop_front();
        StreamPtr stream;
        bool kept = true;
        try {
            stream = written.task.Result();
        } catch (const std::exception& e) {
            // A full disk: what was asked for is here all the same.
            Log::Warning(std::string("Use data directly\n") + e.what());
            stream = std::make_shared<MemoryStream>(written.bytes);
            kept = false;
        }
        if (written.callback) Guarded([&] { written.callback(true, stream, kept); });
    }
}

// Reads on the calling thread and calls back inside the call. For a missing file there is a
// warning and no callback.
void ResourcesManager::LoadFromResources(const std::string& name,
                                         const std::function<void(const StreamPtr&)>& callback) {
    const std::string file = Content::File(name);
    if (!Files::Exists(file)) return Log::Warning("The game has no file " + name);
    if (callback) callback(std::make_shared<MemoryStream>(Files::ReadBytes(file)));
}

static bool IsPicture(const std::string& name) {
    static constexpr std::string_view Kinds[] = {".pvr", ".jpg", ".png"};
    return std::ranges::count(Kinds, Files::Extension(name)) > 0;
}
// False when the phone stays nearly full.
static bool MakeRoom(const std::string& folder, int64_t bytes) {
    // 16 MiB stay free beyond the file itself: one of 2 MiB needs 18 MiB of room.
    constexpr int64_t Reserve = 16 << 20;
    Files::CreateFolders(folder);
    auto enough = [&] { return Files::Room(folder) >= bytes + Reserve; };
    if (enough()) return true;
    std::vector<std::pair<DateTime, std::string>> pictures;
    for (const std::string& name : Files::List(folder)) {
        // Only pictures outside "users/" may be deleted to make room.
        if (!IsPicture(name) || name.starts_with("users/")) continue;
        std::string path = Files::Join(folder, name);
        // A file whose time can't be read is passed over, and the others still count.
        Guarded([&] { pictures.emplace_back(Files::ArrivalTime(path), path); });
    }
    // Pairs compare by time first, so the pictures that arrived earliest go first.
    std::sort(pictures.begin(), pictures.end());
    for (auto& [time, path] : pictures) {
        // Measured again before each deletion, so no more pictures go than needed.
        if (enough()) return true;
        Files::Delete(path);
    }
    // The loop measures before it deletes, so the last deletion is checked here.
    return enough();
}

Task<ResourcesManager::StreamPtr> ResourcesManager::CreateMemoryStream(
    const std::string& path, std::shared_ptr<const std::vector<uint8_t>> bytes,
    std::optional<DateTime> writeTime) const {
    std::string wanted = Replace(path, "?", "");
    std::optional<std::string> place;
    // "/save/Web/host/a.png" with the save folder "/save/" leaves "Web/host/a.png", which is
    // checked once more. A path elsewhere leaves `place` empty.
    if (wanted.starts_with(SavePath)) place = Files::Below(SavePath, wanted.substr(SavePath.size()));
    // The task holds copies and not `this`, so the object may go while it writes. What it throws
    // surfaces in HandOverWritten, which then uses the bytes directly.
    return Run([path, place, bytes, writeTime, folder = SavePath]() -> StreamPtr {
        if (!place) throw IoError("Nothing may be written to " + path);
        // Without room a picture isn't written at all; other files are tried all the same.
        if (!MakeRoom(folder, int64_t(bytes->size())) && IsPicture(*place)) throw IoError("No room to keep " + path);
        ReplacingFile file(*place);
        file.Write(bytes->data(), bytes->size());
        if (writeTime) file.SetWriteTime(*writeTime);
        file.Commit();
        return std::make_shared<MemoryStream>(bytes);
    });
}

// A kept picture is used without asking the host whether it has changed. When loading fails the
// callback isn't called; it must be set.
void ResourcesManager::LoadByWebRequest(const std::string& endPath,
                                        std::function<void(std::shared_ptr<Texture2D>)> callback) {
    std::string path = GetLocalPath(endPath);
    if (path.empty()) return Log::Warning("Refused to load " + endPath);
    if (Files::Exists(path)) return LoadTexture([path] { return Files::ReadBytes(path); }, endPath, callback);
    LoadFromNetwork(endPath,
                    WhileAlive(this,
                               [this, endPath, callback](bool success, const StreamPtr& stream, bool) {
                                   if (!success || !stream) return;
                                   auto bytes = std::make_shared<std::vector<uint8_t>>(stream->ReadToEnd());
                                   // The bytes are moved out, not copied, so this function can be
                                   // called once; LoadTexture does just that.
                                   LoadTexture([bytes] { return std::move(*bytes); }, endPath, callback);
                               }),
                    nullptr, {}, 5);
}

void ResourcesManager::LoadTexture(std::function<std::vector<uint8_t>()> read, const std::string& name,
                                   std::function<void(std::shared_ptr<Texture2D>)> callback) {
    // Reading and decoding both happen on the pool, so a large picture doesn't hold up a frame.
    auto reading = Run([read] { return ReadPicture(read()); });
    reading.ThenOnMain([self = Ref(this), name, callback](const Task<std::optional<Picture>>& task) {
        if (!self) return;
        const auto& picture = task.Result();
        if (!picture) {
            self->Delete(name);  // a network's log-in page, say; the next load fetches it again
            return Log::Error("Not a picture: " + name);
        }
        // Back on the main thread, where the texture is made from the decoded pixels.
        auto texture = Texture2D::FromPixels(picture->width, picture->height, picture->rgba);
        texture->LeaveInFile(self->GetLocalPath(name));
        texture->name = Files::Name(name);
        texture->wrapMode = WrapMode::Clamp;  // no line of the opposite edge
        callback(texture);
    });
}
