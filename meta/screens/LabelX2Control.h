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

/// Label beside the goals of a level that announces its special reward: coins, or more points for events.
class LabelX2Control final : public Engine::Component {
public:
    /// The default values mean that there is nothing to announce.
    struct Values {
        int difficulty = 0, coins = 0, factor = 1;
        std::string timeLeft;                                   // time until `factor` ends
        bool isForLevel = false;                                // `factor` ends with this level instead
        std::vector<std::shared_ptr<Engine::Sprite>> collected; // icons of what events collect more of
    };

    /// Shows the values that `source` returns, and updates them each second. The label disappears when its time is
    /// up.
    void Follow(std::function<Values()> source);
    /// True if there is something to announce.
    bool IsX2Active() const { return shown.coins > 0 || shown.factor > 1; }
    /// Lets the goals in a window make room for the label.
    void UpdateGoalsVisuals(const Engine::SceneObject& window) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Refresh();
    void ShowTooltip() const;

    std::function<Values()> getValues;
    Values shown;
    Pace updates{1};
    Engine::Ref<Engine::SceneObject> coinReward;
    Engine::Ref<Engine::Button> multiplier;
    Engine::Ref<Engine::Image> doubledIcon; // first icon of `collected`
    Engine::Ref<Engine::Text> coinRewardText, x2MultiplyText, timerText, forLevelText;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<RewardView> tooltipItem; // a template
};

} // namespace Dodi
