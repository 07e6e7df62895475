#pragma once

#include "base/Math.h"
#include "engine/content/Config.h"

#include <map>
#include <memory>
#include <string>

namespace Engine {
class Sprite;
}
namespace Puzzle {
struct FeatureControl;
struct FeatureControlId;
struct FeatureId;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Config with the look and the texts of the editor's tool buttons. Tools that are not listed have the icon of their
/// element.
class FeatureControlIconFactory final : public Engine::Config {
public:
    std::shared_ptr<Engine::Sprite> GetSprite(const FeatureControlId& id) const;
    Base::Color GetColor(const FeatureControlId& id) const;
    /// Whether the hint is also shown on the button.
    bool UsesLabel(const FeatureControlId& id) const;
    std::string GetHint(const FeatureControl& control) const;
    /// Explains why strokes with this tool may have no effect.
    std::string GetRefusal(const FeatureControlId& id) const { return Find(id).refusal; }
    /// Hint of the button that stands for all tools of a feature.
    std::string GetGroupHint(const FeatureControl& first) const;

    void Describe(Base::Fields& f) override;

private:
    struct Data {
        std::shared_ptr<Engine::Sprite> sprite;
        Base::Color color;
        bool useHintOnIcon = false;
        std::string hint, refusal;
        void Describe(Base::Fields& f) { FIELDS(f, sprite, color, useHintOnIcon, hint, refusal); }
    };
    const Data& Find(const FeatureControlId& id) const;

    std::map<std::string, Data> looks;             // by tool, such as "CellComponent:GravityFlow.1"
    std::map<std::string, std::string> groupHints; // by feature, such as "CellComponent:GravityFlow"
};

} // namespace Puzzle::Match3
