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

/// Who has not chosen an avatar has the first one.
class AvatarsConfig final : public Modules::General::AssetSingleton<AvatarsConfig> {
public:
    std::vector<std::string> AvatarsRuntimeKeys;
    void Describe(Base::Fields& f) override { FIELDS(f, AvatarsRuntimeKeys); }
};

} // namespace Dodi
