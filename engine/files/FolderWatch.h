#pragma once

#include <functional>
#include <string>
#include <thread>

namespace Engine {

/// Calls, from a thread of its own, whenever a file has been written into a folder. Until then it sleeps.
class FolderWatch {
public:
    FolderWatch(const std::string& folder, std::function<void()> changed);
    FolderWatch(const FolderWatch&) = delete;
    ~FolderWatch();

private:
    const int changes, watch; // below 0 where the system has none to give
    std::thread watching;
};

} // namespace Engine
