#pragma once

#include "sdk/singletons/AssetSingleton.h"

#include <vector>

namespace Dodi {

/// What opponents that the game makes up are called.
class NamesConfig final : public Modules::General::AssetSingleton<NamesConfig> {
public:
    std::vector<std::string> Names;
    void Describe(Base::Fields& f) override { FIELDS(f, Names); }
};

/// Faces to choose from.
class AvatarsConfig final : public Modules::General::AssetSingleton<AvatarsConfig> {
public:
    std::vector<std::string> AvatarsRuntimeKeys;
    /// Who has not chosen yet has the fifth one, or the first of a shorter list.
    std::string Usual() const {
        const auto& all = AvatarsRuntimeKeys;
        return all.empty() ? "" : all[all.size() > 4 ? 4 : 0];
    }
    void Describe(Base::Fields& f) override { FIELDS(f, AvatarsRuntimeKeys); }
};

} // namespace Dodi
