#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Dodi {

class AssetManager;
class MainManager;
enum class RoomType : std::int32_t;

/// Downloads the content of a room that wasn't shipped with the game.
class RoomPackages final {
public:
    RoomPackages(const MainManager& game, RoomType room);

    bool AreDownloaded() const;
    /// Starts the download, unless it is running. `onAttemptFailed` is called after each failed attempt, but only for
    /// the caller that has started the download. Failed attempts are repeated.
    void Download(std::function<void()> onAttemptFailed = {}) const;
    bool FitOnDevice() const;

    /// Sizes in bytes.
    std::int64_t TotalBytes() const;
    std::int64_t DownloadedBytes() const;
    /// From 0 to 1; each package has an equal share.
    float Progress() const;

private:
    AssetManager& assets;
    const std::string id;
    const std::vector<std::string> labels;
};

} // namespace Dodi
