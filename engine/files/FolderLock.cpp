#include "engine/files/FolderLock.h"

#include "engine/files/Files.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine {

FolderLock::FolderLock(const std::string& folder, const std::string& name) : messagePath(folder + "/message") {
    Files::MakeFolder(folder);
    file = open((folder + "/" + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    // The system ends the lock with the program, even after a crash. Some network folders have no locks.
    isOurs = file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

FolderLock::~FolderLock() {
    if (file >= 0) close(file);
}

void FolderLock::LeaveMessage(const std::string& message) const { Files::Write(messagePath, message); }

std::optional<std::string> FolderLock::TakeMessage() const {
    auto message = Files::Read(messagePath);
    if (message) Files::Delete(messagePath);
    return message;
}

} // namespace Engine
