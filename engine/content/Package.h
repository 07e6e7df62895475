#pragma once

#include "base/Result.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Files that travel together in one archive. What was read from it stays when the package goes.
class Package {
public:
    static Base::Result<Package> Open(std::string bytes);

    Package(Package&&) noexcept;
    Package& operator=(Package&&) noexcept;
    ~Package();

    /// In the order of the archive.
    std::vector<std::string> Names() const;
    /// None when there is no such file, when it is damaged or when it would unpack to more than `most` bytes.
    std::optional<std::string> Read(std::string_view name, std::size_t most = std::size_t(1) << 28) const;

private:
    struct Archive;
    explicit Package(std::unique_ptr<Archive> archive);
    std::unique_ptr<Archive> archive;
};

} // namespace Engine
