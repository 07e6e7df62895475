#pragma once

#include "app/time/Pace.h"
#include "engine/scene/Component.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Button;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class RewardListTooltip;
class RewardView;

/// Tells beside the goals of a level what is special about its reward.
class LabelX2Control final : public Engine::Component {
public:
    /// An ordinary level has none of it.
    struct Values {
        int difficulty = 0, coins = 0, factor = 1;
        std::string timeLeft;                                   // of the factor
        bool isForLevel = false;                                // it ends with this level instead
        std::vector<std::shared_ptr<Engine::Sprite>> collected; // what events get so many times as much of
    };

    /// Asks again each second, and goes when the time is up.
    void Follow(std::function<Values()> newValues);
    /// It tells something.
    bool IsX2Active() const { return shown.coins > 0 || shown.factor > 1; }
    /// In this window they make room for it.
    void UpdateGoalsVisuals(const Engine::SceneObject& window) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Refresh();
    void ShowTooltip() const;

    std::function<Values()> values;
    Values shown;
    Pace updates{1};
    Engine::Ref<Engine::SceneObject> coinReward;
    Engine::Ref<Engine::Button> multiplier;
    Engine::Ref<Engine::Image> doubledIcon; // the first of what events collect
    Engine::Ref<Engine::Text> coinRewardText, x2MultiplyText, timerText, forLevelText;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<RewardView> tooltipItem; // a template
};

} // namespace Dodi
