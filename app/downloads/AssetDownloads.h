#pragma once

#include "engine/app/Completion.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Dodi {

/// Content that comes over the network when it is needed, in packages with labels.
class IAssetDownloads {
public:
    virtual ~IAssetDownloads() = default;
    /// In bytes; 0 when all is there.
    virtual std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const = 0;
    virtual void Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) = 0;
};

} // namespace Dodi
