#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

/// Brings several scenes in beside those that are there, or takes them out, one such action at a time. Who wants a
/// single one has `engine/content/LoadScene.h`.
class ScenesLoader {
public:
    bool IsDone() const;
    // These throw while another action is in progress.
    void LoadScenesAsync(const std::vector<std::string>& scenesNames);
    /// Those that are not there are left out.
    void UnloadScenesAsync(const std::vector<std::string>& scenesNames);

private:
    void CheckState() const;

    const std::shared_ptr<int> loading = std::make_shared<int>(0); // how many are still to come
    std::int64_t goneAfter = -1;                                   // the frame whose end takes the unloaded ones
};

} // namespace Dodi
