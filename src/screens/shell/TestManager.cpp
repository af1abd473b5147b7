/*
 * Lets a tester load a picture over the network and set off failures on threads, pool items and
 * tasks, to see that they are reported. A downloaded picture is decoded on the worker pool, and
 * OnUpdate turns the result into a texture. The two sides meet in shared_, whose message and list
 * of decoders are guarded by listLock. OnCreated has to run first, since it installs the handlers
 * that the failure tests rely on.
 */
#include "screens/shell/TestManager.h"

#include <thread>

#include "core/CallSite.h"
#include "core/SystemInfo.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Stream.h"
#include "engine/gpu/Texture.h"
#include "engine/net/HttpCache.h"
#include "engine/run/Task.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;
using Kovrel::Threading::WorkItemPool;

// The content of an exception_ptr can be reached only by throwing it again. The pointer must not
// be null, and whatever isn't a std::exception comes out as "unknown".
static std::string WhatOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "unknown";
    }
}

void TestManager::Describe(TypeBuilder<TestManager>& type) {
    type.Base<Component>();
    FIELDS(StatusMessage, TextureDisplay, Host, TestImage);
    METHODS(ClearHttpCache, TestPNG, TestEFA, TestTinyInflater, TestThreadException, TestSTPThreadException,
            ForceException, TestTaskParallelException, TestTaskParallelFE, TestTask);
}

// Takes the lock itself, so code that already holds listLock writes to Message directly, as
// OnUpdate and the error branch of Decode do.
void TestManager::Shared::Say(std::string message) {
    std::lock_guard hold(listLock);
    Message = std::move(message);
}

void TestManager::OnCreated() {
    // Read, changed and written back, so that the other settings keep their values.
    auto settings = GetHttpSettings();
    settings.connectionsPerHost = 8;
    SetHttpSettings(settings);
    // Logged before the next line switches caching on, so the log shows how it stood until now.
    Log::Line(std::string("HTTP Caching:") + (HttpCache::disabled ? "True" : "False"));
    HttpCache::disabled = false;
    Log::Line("HTTP cache folder = " + HttpCache::Folder());
    shared_->Say("Update");
    Kovrel::SystemInfo();
    TextureDecoder::InitTextureFormatSupport();
    onUnhandledException_ = [] { Log::Error("Unhandled exception"); };
    Tasks::SetUnobservedFailure([](std::exception_ptr error) {
        Log::Error("Task Unobserved exception:" + WhatOf(error));
        return true;
    });
}

WorkItemPool& TestManager::WorkerPool() {
    // Made on first use, with its handler in place before a work item can be queued. The check has
    // no lock, so calls belong on one thread.
    if (!workerPool_) {
        workerPool_ = std::make_unique<WorkItemPool>(WorkItemPool::Settings{8, 8, std::chrono::seconds(10)});
        workerPool_->OnWorkItemException = [](std::exception_ptr error) {
            Log::Error("Work item exception: " + WhatOf(error));
        };
    }
    return *workerPool_;
}

// --- The picture

void TestManager::ClearHttpCache() {
    RunOnPool([] { HttpCache::Clear(); });
    shared_->Say("Cleared");
}

void TestManager::GetImageNetwork(const std::string& assetPath) {
    // Host and path are joined as they are, so one of them has to bring the slash between them.
    auto request = HttpRequest::Create(Host + assetPath, HttpMethod::Get,
                                       WhileAlive(this, [this](HttpRequest& ended, HttpResponse& response) {
                                           HttpCache::Take(ended, response);
                                           ImageDownloaded(ended, response);
                                       }));
    HttpCache::Ask(*request);
    request->Send();
}

void TestManager::ImageDownloaded(HttpRequest& request, HttpResponse& response) {
    switch (request.State()) {
        case HttpState::Finished:
            // Finished means that an answer came, not that it was a good one: a 404 ends up here
            // too, and its body must not reach the decoder.
            if (!response.IsSuccess()) {
                return Log::Warning(
                    Format("Request finished Successfully, but the server sent an error. Status Code: "
                           "{0}-{1} Message: {2}",
                           response.StatusCode, response.StatusText, response.DataAsText()));
            }
            shared_->Say("Downloaded");
            Log::Line("Response succesfully completed");
            // The work item holds the shared state and the bytes, not the component, so decoding
            // can go on after the component is gone.
            WorkerPool().QueueWorkItem([shared = shared_, bytes = response.Data] { Decode(*shared, bytes); });
            return;
        case HttpState::Error:
            return Log::Error(
                "Request Finished with Error! " +
                (request.ErrorMessage().empty() ? "No Exception" : request.ErrorMessage() + "\n" + CallSite().Text()));
        case HttpState::Aborted:
            return Log::Warning("Request Aborted!");
        case HttpState::ConnectionTimedOut:
            return Log::Error("Connection Timed Out!");
        case HttpState::TimedOut:
            return Log::Error("Processing the request Timed Out!");
        default:
            return;
    }
}

void TestManager::Decode(Shared& shared, std::shared_ptr<const std::vector<uint8_t>> bytes) {
    shared.Say("Working");
    try {
        auto stream = std::make_shared<MemoryStream>(bytes);
        auto decoder = TextureDecoder::Create(stream);
        shared.Say("Decoding");
        decoder->Decode(stream, nullptr);
        shared.Say("Decoded");
        // Locked only now, after the slow part, so that OnUpdate isn't held up while a picture is
        // decoded.
        std::lock_guard hold(shared.listLock);
        shared.workDecoders.push_back(std::move(decoder));
    } catch (const std::exception& e) {
        std::lock_guard hold(shared.listLock);
        // Added to the last step instead of replacing it: a failure while decoding reads
        // "Decoding:Error:" and the reason. Since it is caught here, the pool's own handler
        // doesn't see it.
        shared.Message += std::string(":Error:") + e.what() + "\n" + CallSite().Text();
    }
}

void TestManager::OnUpdate() {
    std::lock_guard hold(shared_->listLock);
    // The text is set before the loop, so "TextureSet" appears with the next update. If several
    // decoders are waiting, the last one's picture stays.
    if (StatusMessage) StatusMessage->SetText(shared_->Message);
    for (auto& decoder : shared_->workDecoders) {
        TextureDisplay->SetTexture(decoder->CreateTexture(false, false, 0, 0, 0));
        shared_->Message = "TextureSet";
    }
    shared_->workDecoders.clear();
}

// --- The failures

[[noreturn]] static void UseNothing() {
    // Throws instead of really using a null pointer, which a C++ catch block couldn't be relied on
    // to see.
    throw InvalidOperationError("Nothing is there to be used.");
}

// The handler is copied into the thread, which is detached and may outlive the component.
void TestManager::TestThreadException() {
    // Left to itself a failed thread ends the program, and nobody could read who has told of it.
    std::thread([onFailed = onUnhandledException_] {
        try {
            Log::Line("Normal thread work");
            UseNothing();
        } catch (const std::exception&) {
            onFailed();
        }
    }).detach();
}
void TestManager::TestSTPThreadException() {
    // Nothing is caught inside the item, so the error reaches OnWorkItemException, which logs it.
    WorkerPool().QueueWorkItem([] {
        Log::Error("Worker pool thread work");
        UseNothing();
    });
}
void TestManager::ForceException() {
    throw std::runtime_error("A tester asked for this exception");
}

// Waits for all; the first failure goes to the caller.
static void RunAll(const std::vector<Task<>>& tasks) {
    for (auto& task : tasks) task.Wait();
    for (auto& task : tasks) task.Result();
}
// The two other tasks still write their lines, because RunAll waits for the three of them before
// it passes the failure on.
void TestManager::TestTaskParallelException() {
    RunAll({Run([] {
                Log::Line("Exception Task");
                throw std::runtime_error("A parallel task failed on request");
            }),
            Run([] { Log::Line("Task 1"); }), Run([] { Log::Line("Task 2"); })});
}
void TestManager::TestTaskParallelFE() {
    std::vector<Task<>> steps;
    for (int i = 0; i < 100; ++i) {
        steps.push_back(Run([i] {
            Log::Line("Number:" + std::to_string(i));
            // Number 80 stops between its two lines, so 100 tasks begin and 99 report that they
            // are done. The failure then reaches the caller through RunAll.
            if (i == 80) throw std::runtime_error("A parallel loop failed on request");
            Log::Line("Number done:" + std::to_string(i));
        }));
    }
    RunAll(steps);
}
void TestManager::TestTask() {
    for (int k = 0; k < 28; ++k) {
        // The returned task is dropped, so nobody asks for its result. The failure of number 20 is
        // left to the handler for unobserved failures set in OnCreated, while the other 27 finish.
        Run([k] {
            Log::Line("Do something:" + std::to_string(k));
            if (k == 20) throw std::runtime_error("A task failed on request: " + std::to_string(k));
            Log::Line("Task Done:" + std::to_string(k));
        });
    }
}
