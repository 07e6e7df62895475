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

/// How the buttons of the editor's tools look, and what they say, where their elements don't show it already.
class FeatureControlIconFactory final : public Engine::Config {
public:
    std::shared_ptr<Engine::Sprite> GetSprite(const FeatureControlId& id) const;
    Base::Color GetColor(const FeatureControlId& id) const;
    /// Whether the hint also stands on the button.
    bool UsesLabel(const FeatureControlId& id) const;
    std::string GetHint(const FeatureControl& control) const;
    /// Why it may be that nothing comes of what is drawn with it.
    std::string GetRefusal(const FeatureControlId& id) const { return Find(id).refusal; }
    /// Of the button that stands for all tools of the feature.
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

    std::map<std::string, Data> looks;             // "CellComponent:GravityFlow.1"
    std::map<std::string, std::string> groupHints; // "CellComponent:GravityFlow"
};

} // namespace Puzzle::Match3
