#pragma once

#include "engine/app/Completion.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Dodi {

/// Downloads content that is not shipped with the game, in packages that are named by labels.
class IAssetDownloads {
public:
    virtual ~IAssetDownloads() = default;
    /// Returns the bytes that are still missing; 0 if everything is there.
    virtual std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const = 0;
    virtual void Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) = 0;
};

} // namespace Dodi
