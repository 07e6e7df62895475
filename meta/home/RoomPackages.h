#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Dodi {

class AssetManager;
class MainManager;
enum class RoomType : std::int32_t;

/// What a room is made of and was not shipped with the game: it comes over the network.
class RoomPackages final {
public:
    RoomPackages(const MainManager& game, RoomType room);

    bool AreThere() const;
    /// Once for all who wait for them. Whoever is the first hears of failures, after which it is tried again.
    void Bring(std::function<void()> onAttemptFailed = {}) const;
    bool FitOnDevice() const;

    /// In bytes.
    std::int64_t Whole() const;
    std::int64_t Arrived() const;
    /// From 0 to 1, with an equal share for each package.
    float Progress() const;

private:
    AssetManager& assets;
    const std::string id;
    const std::vector<std::string> labels;
};

} // namespace Dodi
