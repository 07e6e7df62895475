#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// Loads several scenes in addition to the present ones, or unloads some, one such action at a time. For a single scene
/// use `engine/content/LoadScene.h`.
class ScenesLoader {
public:
    bool IsDone() const;
    // These two throw if another action is in progress.
    void LoadScenesAsync(const std::vector<std::string>& scenesNames);
    /// Ignores scenes that are not loaded.
    void UnloadScenesAsync(const std::vector<std::string>& scenesNames);

private:
    void CheckState() const;

    const std::shared_ptr<int> loading = std::make_shared<int>(0); // number of scenes that are still loading
    std::int64_t goneAfter = -1;                                   // unloaded scenes are gone after this frame
};

} // namespace Dodi
