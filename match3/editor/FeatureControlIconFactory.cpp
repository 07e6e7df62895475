/*
 * Answers lookups for the editor's tool buttons from two maps that come from config. Questions
 * about a single tool go through Find, so an unlisted one gets a null sprite and empty texts
 * rather than an error.
 */
#include "match3/editor/FeatureControlIconFactory.h"

#include "engine/drawing/Sprite.h"
#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

void FeatureControlIconFactory::Describe(Base::Fields& f) { FIELDS(f, looks, groupHints); }

// The fallback is static because a reference is returned; a local object would be gone by then.
auto FeatureControlIconFactory::Find(const FeatureControlId& id) const -> const Data& {
    static const Data defaults;
    const auto found = looks.find(id.ToString());
    return found == looks.end() ? defaults : found->second;
}

std::shared_ptr<Engine::Sprite> FeatureControlIconFactory::GetSprite(const FeatureControlId& id) const {
    return Find(id).sprite;
}
Base::Color FeatureControlIconFactory::GetColor(const FeatureControlId& id) const { return Find(id).color; }
bool FeatureControlIconFactory::UsesLabel(const FeatureControlId& id) const { return Find(id).useHintOnIcon; }

std::string FeatureControlIconFactory::GetHint(const FeatureControl& control) const {
    const std::string& hint = Find(control.Id).hint;
    if (!hint.empty()) return hint;
    // A config text wins over UserHint, and the bare feature name is the last resort.
    return control.UserHint.empty() ? control.Id.FeatureId.Name : control.UserHint;
}

std::string FeatureControlIconFactory::GetGroupHint(const FeatureControl& first) const {
    const auto found = groupHints.find(first.Id.FeatureId.ToString());
    return found == groupHints.end() ? GetHint(first) : found->second;
}

} // namespace Puzzle::Match3
