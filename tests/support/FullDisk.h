// A disk without room for as long as it lives: no file can grow, or only to a few bytes. Renaming and deleting work, as
// they do on a full one.
#pragma once

#include <signal.h>
#include <sys/resource.h>

class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 0) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        rlimit left{bytes, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &left);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit before_{};
};
