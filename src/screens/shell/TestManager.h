// The developers' test scene: fetches and decodes a picture, and provokes failures on every kind of thread, to see who
// reports them. Its buttons call the operations by name; the game itself never does.
#pragma once

#include <mutex>

#include "core/WorkItemPool.h"
#include "engine/net/HttpRequest.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

class TextureDecoder;

class TestManager : public engine::Component {
    DESCRIBED(TestManager)
public:
    engine::Ref<engine::Text> StatusMessage;
    engine::Ref<engine::RawImage> TextureDisplay;
    std::string Host = "http://127.0.0.1:8082/", TestImage = "test/test.png";

    void ClearHttpCache();
    void TestPNG() { GetImageNetwork(TestImage); }
    void TestEFA() {}
    void TestTinyInflater() {}
    void TestThreadException();
    void TestSTPThreadException();
    void ForceException();
    void TestTaskParallelException();
    void TestTaskParallelFE();
    void TestTask();

    void GetImageNetwork(const std::string& assetPath);
    void ImageDownloaded(engine::HttpRequest& request, engine::HttpResponse& response);

    void OnCreated() override;
    void OnUpdate() override;

private:
    // What the threads share with the screen; it outlives both.
    struct Shared {
        std::mutex listLock;
        std::vector<std::shared_ptr<TextureDecoder>> workDecoders;  // waiting to become textures
        std::string Message;
        void Say(std::string message);
    };
    static void Decode(Shared& shared, std::shared_ptr<const std::vector<uint8_t>> bytes);
    Kovrel::Threading::WorkItemPool& WorkerPool();

    std::function<void()> onUnhandledException_;  // of a plain thread
    std::shared_ptr<Shared> shared_ = std::make_shared<Shared>();
    std::unique_ptr<Kovrel::Threading::WorkItemPool> workerPool_;
};
