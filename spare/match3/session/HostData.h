#pragma once

#include "engine/content/Config.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

/// For hosts that bring their own assets and texts. This game has those of its content.
namespace Puzzle::Match3 {

/// What to load before a level asks for it, and what need not be asked for.
class StrovelsConfig final : public Engine::Config {
public:
    std::vector<std::string> PreloadAssets, PreloadSprites, UnsupportedKeys;

    void Describe(Base::Fields& f) override { FIELDS(f, PreloadAssets, PreloadSprites, UnsupportedKeys); }
};

/// The texts of a table in the cloud as they were last read, and the way there.
class LocalizationData final : public Engine::Config {
public:
    using Texts = std::map<std::string, std::string>;
    std::string Credentials, UserName, TableId; // the first one is a file

    void UpdateData(Texts source) { texts = std::move(source); }
    /// None as long as nobody has read them.
    const std::optional<Texts>& TryGetData() const { return texts; }

    void Describe(Base::Fields& f) override { FIELDS(f, Credentials, UserName, TableId, texts); }

private:
    std::optional<Texts> texts;
};

} // namespace Puzzle::Match3
