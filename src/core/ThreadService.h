// The pool on which the avatar's files are read, by groups with a priority. Other work goes to the engine's (Run,
// Task.h).
#pragma once

#include "core/WorkItemPool.h"

namespace Kovrel::Threading {

class ThreadService {
public:
    static WorkItemPool& Pool();  // made on first use, lives as long as the process

    // The name tells readers what the work is. The task can be waited for.
    template <class F>
    static auto StartThread(std::string_view /*threadName*/, F threadFunction,
                            WorkItemPriority priority = WorkItemPriority::Lowest) {
        return Pool().QueueWorkItem(std::move(threadFunction), priority);
    }
    static int MinThreads();
    static void SetMinThreads(int count);
    static int MaxThreads();
    static void SetMaxThreads(int count);
    static int ThreadCount();  // in use

    static void SetMainThread();
    static bool IsMainThread();  // throws before SetMainThread
};

}  // namespace Kovrel::Threading

using Kovrel::Threading::ThreadService;
