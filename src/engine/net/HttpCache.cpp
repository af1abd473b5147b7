/*
 * Stores replies as files and lets the server decide whether they still hold. A file's write time
 * is the reply's Last-Modified, which Ask sends back as If-Modified-Since. Take answers a 304 from
 * the file and stores a 200 anew.
 */
#include "engine/net/HttpCache.h"

#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/file/Files.h"

namespace engine {

std::string HttpCache::Folder() {
    return Files::Join(Device::PlayerFolder(), "HttpCache");
}

static std::string PlaceOf(const HttpRequest& request) {
    return Files::Join(HttpCache::Folder(), std::to_string(std::hash<std::string>()(request.Uri())));
}

void HttpCache::Ask(HttpRequest& request) {
    std::string place = PlaceOf(request);
    if (!disabled && Files::Exists(place)) request.AddHeader("If-Modified-Since", Files::WriteTime(place).ToHttp());
}

void HttpCache::Take(const HttpRequest& request, HttpResponse& response) {
    if (disabled) return;
    std::string place = PlaceOf(request);
    // StatusCode stays 304; only the data is filled in.
    if (response.StatusCode == 304 && Files::Exists(place)) {
        response.Data = std::make_shared<const std::vector<uint8_t>>(Files::ReadBytes(place));
    }
    auto changed = DateTime::TryParse(response.GetFirstHeaderValue("Last-Modified").value_or(""));
    // Without a readable Last-Modified there would be no time to ask with.
    if (response.StatusCode != 200 || !response.Data || !changed) return;
    Guarded([&] {
        Files::Write(place, *response.Data);
        Files::SetWriteTime(place, changed->ToUtc());
    });
}

void HttpCache::Clear() {
    Files::DeleteFolder(Folder());
}

}  // namespace engine
