#include "match3/session/RulesFactory.h"

#include "engine/content/Content.h"

namespace Puzzle::Match3 {

std::shared_ptr<const RulesSettings> RulesFactory::LoadSettings(Engine::Content& content) {
    const auto factory = content.Load<RulesFactory>("match3/RulesFactory");
    if (!factory) return std::make_shared<RulesSettings>();
    return {factory, &factory->Settings};
}

} // namespace Puzzle::Match3
