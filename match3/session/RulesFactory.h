#pragma once

#include "engine/content/Config.h"
#include "match3/rules/composition/RulesSettings.h"

#include <memory>

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

/// What designers tune the rules with. Levels under way follow what changes in it.
class RulesFactory final : public Engine::Config {
public:
    RulesSettings Settings;

    void Describe(Base::Fields& f) override { Settings.Describe(f); }
    void Loaded() override { Settings.Loaded(); }

    /// None for a name that is unknown; the usual ones are always there.
    static std::shared_ptr<const RulesSettings> LoadSettings(Engine::Content& content, const std::string& id = "");
};

} // namespace Puzzle::Match3
