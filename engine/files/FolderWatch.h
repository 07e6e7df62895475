#pragma once

#include <functional>
#include <string>
#include <thread>

namespace Engine {

/// Calls `onChange` on a thread of its own whenever a file has been moved into the folder, as Files::Write() does.
class FolderWatch {
public:
    FolderWatch(const std::string& folder, std::function<void()> onChange);
    FolderWatch(const FolderWatch&) = delete;
    ~FolderWatch();

private:
    const int descriptor, watch; // below 0 if the system cannot watch the folder
    std::thread watcher;
};

} // namespace Engine
