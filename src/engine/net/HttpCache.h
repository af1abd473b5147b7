// Replies that are kept on the phone: an address that was asked before is asked only whether something has changed. Off
// unless somebody switches it on; the game's own files are kept by their loader.
//
//   HttpCache::Ask(*request);                   before it is sent
//   HttpCache::Take(request, response);         first thing in its callback
#pragma once

#include "engine/net/HttpRequest.h"

namespace engine {

struct HttpCache {
    inline static bool disabled = true;
    static std::string Folder();
    static void Ask(HttpRequest& request);
    // Keeps a new reply; one that says "not changed" gets what was kept.
    static void Take(const HttpRequest& request, HttpResponse& response);
    static void Clear();
};

}  // namespace engine
