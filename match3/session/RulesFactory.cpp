/*
 * Fetches the tuned rules of levels, and falls back to built-in defaults only when no id is given
 * and the standard config is missing.
 */
#include "match3/session/RulesFactory.h"

#include "engine/content/Content.h"

namespace Puzzle::Match3 {

std::shared_ptr<const RulesSettings> RulesFactory::LoadSettings(Engine::Content& content, const std::string& id) {
    const auto factory = content.Load<RulesFactory>("match3/" + (id.empty() ? "RulesFactory" : id));
    if (!factory) return id.empty() ? std::make_shared<RulesSettings>() : nullptr;
    // The pointer leads to the settings but shares ownership of the whole config, which thus lives
    // as long as any holder.
    return {factory, &factory->Settings};
}

} // namespace Puzzle::Match3
