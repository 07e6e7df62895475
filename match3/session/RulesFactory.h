#pragma once

#include "engine/content/Config.h"
#include "match3/rules/composition/RulesSettings.h"

#include <memory>

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

/// Config with which designers tune the rules of levels. Changes at runtime take effect in running levels, too.
class RulesFactory final : public Engine::Config {
public:
    RulesSettings Settings;

    void Describe(Base::Fields& f) override { Settings.Describe(f); }
    void Loaded() override { Settings.Loaded(); }

    /// Loads "match3/<id>", or the default settings if `id` is empty. Returns null for an unknown id.
    static std::shared_ptr<const RulesSettings> LoadSettings(Engine::Content& content, const std::string& id = "");
};

} // namespace Puzzle::Match3
