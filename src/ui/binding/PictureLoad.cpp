/*
 * Brings one picture from its path into a control: Begin hides the control and files the load
 * under its id, Fetch asks for the file, Decode unpacks it on the pool and hands over a texture on
 * the main thread, and End shows the control. The table of current loads decides what is still
 * wanted. A new Begin or a Cancel makes an older load stale without telling it, so late callbacks
 * have to ask Wanted before they touch the control.
 */
#include "ui/binding/PictureLoad.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/PictureFiles.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;

// The load that each control waits for, by the control's id. Loads that outlive it may still look for it.
static auto& current = *new std::unordered_map<int64_t, std::weak_ptr<PictureLoad>>;

PictureLoad::PictureLoad(Graphic& control) : Control(&control), control_(control.InstanceId()) {}
PictureLoad::~PictureLoad() {
    auto found = current.find(control_);
    // A newer load of the same control may stand here by now; its entry is not expired and stays.
    if (found != current.end() && found->second.expired()) current.erase(found);
}

std::shared_ptr<PictureLoad> PictureLoad::Begin(Graphic& control) {
    auto load = std::make_shared<PictureLoad>(control);
    current[control.InstanceId()] = load;
    control.SetAlpha(0);
    return load;
}

void PictureLoad::Cancel(Graphic& control, bool abort) {
    auto found = current.find(control.InstanceId());
    if (found == current.end()) return;
    auto load = found->second.lock();
    // Out of the table before the abort, so Wanted is already false for whatever the abort sets
    // off.
    current.erase(found);
    auto request = load && abort ? load->Request.lock() : nullptr;
    if (request) request->Abort();
}

bool PictureLoad::Wanted() const {
    if (!Control) return false;
    auto found = current.find(Control->InstanceId());
    // Compared by address: a control that waits for a newer load does not want this one.
    return found != current.end() && found->second.lock().get() == this;
}

// Call it only while Wanted is true, as Control must still exist; afterwards Wanted is false.
void PictureLoad::End() {
    current.erase(Control->InstanceId());
    Control->SetAlpha(1);
}

// The parameters are taken by value because the routine outlives the call to Fetch, whose own
// arguments are references.
static Routine FetchUntilThere(std::shared_ptr<PictureLoad> load, std::string path, ResourcesManager::Loaded loaded) {
    constexpr float AgainAfter = 3;  // seconds
    while (load->Wanted() && ResourcesManager::Instance) {
        auto request = ResourcesManager::Instance->Load(path, loaded);
        load->Request = request;
        if (!request) co_return;  // it lies on the phone
        co_await Until(request);
        // Any other end of the request leads to a new one after 3 seconds, if the picture is still
        // wanted.
        if (request->State() == HttpState::Finished || request->State() == HttpState::Aborted) co_return;
        co_await Seconds(AgainAfter);
    }
}
void PictureLoad::Fetch(const std::string& path, const ResourcesManager::Loaded& loaded) {
    ResourcesManager::Instance->StartRoutine(FetchUntilThere(shared_from_this(), path, loaded));
}

bool PictureLoad::IsJpeg(const std::string& path) {
    return ToLower(path).find(".jpg") != std::string::npos;
}

// Addresses without their host: "/kvs/..." for "https://pictures/kvs/...".
static std::string PictureName(const std::string& path) {
    size_t from = ToLower(path).find("http") != std::string::npos ? path.find('/', 10) : 0;
    return from != std::string::npos ? path.substr(from) : path;
}

void PictureLoad::Decode(const std::string& path, const ResourcesManager::StreamPtr& stream, Decoded done) {
    struct Result {
        std::shared_ptr<TextureDecoder> decoder;
        Picture jpeg;
    };
    // A kept file is read on the pool as well; what came from the host is in memory already.
    auto* kept = dynamic_cast<FileStream*>(stream.get());
    auto bytes = std::make_shared<std::vector<uint8_t>>(stream && !kept ? stream->ReadToEnd() : std::vector<uint8_t>());
    auto decoding = Run([path, bytes, file = kept ? kept->Path() : ""] {
        if (!file.empty()) *bytes = Files::ReadBytes(file);
        // A null stream ends here too: its empty bytes become a failure, and done gets a null
        // texture.
        if (bytes->empty()) throw IoError("No picture came for " + path);
        Result result;
        if (IsJpeg(path)) {
            auto picture = ReadPicture(*bytes);
            if (!picture) throw FormatError("Not a picture: " + path);
            result.jpeg = std::move(*picture);
        } else {
            result.decoder = TextureDecoder::Create(std::make_shared<MemoryStream>(bytes));
            result.decoder->Decode();
        }
        return result;
    });
    decoding.ThenOnMain([self = shared_from_this(), path, done = std::move(done)](const Task<Result>& task) {
        std::exception_ptr failure = task.Failure();
        // Once the picture is unwanted, done is not called at all, not even after a failure.
        if (!self->Wanted()) return;
        if (failure) {
            Log::Exception(failure);
            // A network's log-in page, say. The next load fetches the picture again.
            if (ResourcesManager::Instance->Exists(path)) ResourcesManager::Instance->Delete(path);
            return done(nullptr);
        }
        const Result& result = task.Result();
        std::shared_ptr<Texture2D> texture;
        if (auto& decoder = result.decoder) {
            texture = std::make_shared<Texture2D>(decoder->Width, decoder->Height, decoder->TextureFormat);
            TextureExtensionMethods::LoadImageRaw(*texture, *decoder);
        } else {
            texture = Texture2D::FromPixels(result.jpeg.width, result.jpeg.height, result.jpeg.rgba);
            texture->LeaveInFile(ResourcesManager::Instance->GetLocalPath(path));
        }
        texture->name = PictureName(path);
        texture->wrapMode = WrapMode::Clamp;  // no line of the opposite edge
        done(texture);
    });
}
