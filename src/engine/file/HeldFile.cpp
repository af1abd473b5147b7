#include "engine/file/HeldFile.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/file/Files.h"

namespace engine {

// Where no file can be written or locked, nobody is kept out.
HeldFile::HeldFile(const std::string& path, bool wait) {
    Guarded([&] { Files::CreateFolders(Files::Folder(path)); });
    file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    taken_ = file_ >= 0 && flock(file_, wait ? LOCK_EX : LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}
HeldFile::~HeldFile() {
    if (file_ >= 0) close(file_);
}

}  // namespace engine
