/*
 * Makes one shared work pool on first use, keeps its thread limits and remembers which thread is
 * the main one. The limits live in atomics beside the pool, so they can be read without making it;
 * each setter stores its value, then hands both limits to the pool. IsMainThread needs an earlier
 * SetMainThread.
 */
#include "core/ThreadService.h"

#include "engine/base/Log.h"

namespace Kovrel::Threading {

namespace {
std::atomic<int> minThreads = 5, maxThreads = 8;
std::atomic<std::thread::id> mainThread{};
}  // namespace

WorkItemPool& ThreadService::Pool() {
    // Never destroyed: work may still run in the last moments of the process.
    static WorkItemPool* pool = [] {
        auto* made = new WorkItemPool({minThreads, maxThreads, std::chrono::seconds(10)});
        made->OnWorkItemException = [](std::exception_ptr error) { engine::Log::Exception(error); };
        return made;
    }();
    return *pool;
}

int ThreadService::MinThreads() {
    return minThreads;
}
void ThreadService::SetMinThreads(int count) {
    minThreads = count;
    Pool().SetThreads(count, maxThreads);
}
int ThreadService::MaxThreads() {
    return maxThreads;
}
void ThreadService::SetMaxThreads(int count) {
    maxThreads = count;
    Pool().SetThreads(minThreads, count);
}
int ThreadService::ThreadCount() {
    return Pool().InUseThreads();
}

void ThreadService::SetMainThread() {
    mainThread = std::this_thread::get_id();
    pthread_setname_np(pthread_self(), "MainThread");
}
bool ThreadService::IsMainThread() {
    // A default id belongs to no running thread, so here it means that none was set.
    if (mainThread.load() == std::thread::id()) throw engine::Error("Please call SetMainThread before using!!!");
    return mainThread.load() == std::this_thread::get_id();
}

}  // namespace Kovrel::Threading
