#pragma once

#include "engine/content/Config.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

// Configs for hosts that bring their own assets and texts. The game uses those of its content.
namespace Puzzle::Match3 {

/// Assets to load before a level starts, and keys that the host does not support.
class StrovelsConfig final : public Engine::Config {
public:
    std::vector<std::string> PreloadAssets, PreloadSprites, UnsupportedKeys;

    void Describe(Base::Fields& f) override { FIELDS(f, PreloadAssets, PreloadSprites, UnsupportedKeys); }
};

/// Texts of an online table as they were read last, with the access data of that table.
class LocalizationData final : public Engine::Config {
public:
    using Texts = std::map<std::string, std::string>;
    std::string Credentials, UserName, TableId; // Credentials is the name of a file

    void UpdateData(Texts source) { texts = std::move(source); }
    /// Returns nothing until the texts have been read.
    const std::optional<Texts>& TryGetData() const { return texts; }

    void Describe(Base::Fields& f) override { FIELDS(f, Credentials, UserName, TableId, texts); }

private:
    std::optional<Texts> texts;
};

} // namespace Puzzle::Match3
