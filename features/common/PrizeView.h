#pragma once

#include "app/configs/FeatureRecords.h"
#include "base/Signal.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

// Views and helpers that the buttons and windows of events share.
namespace Dodi {

class PaddingProgressBar;
class RewardListTooltip;
class RewardView;

/// Shows a prize: a single reward, or a chest with several. A touch lists the content of the chest, or explains a
/// multiplier.
class PrizeView final : public Engine::Component {
public:
    /// Shows `newPack`. A touch opens `newTooltip`, with `newText` and the content of a chest.
    void Show(const FeatureRewardPackConfig& newPack, RewardListTooltip* newTooltip, std::string newText = {});
    void Hide() const;
    /// Changes the picture only, not the number.
    void SetPictureAlpha(float alpha) const;
    /// Ignores touches, so that the object below receives them.
    void LetTouchesThrough() const;
    /// True if a touch would open a tooltip.
    bool HasTooltip() const;
    /// Opens the tooltip, as a touch does. Returns false if there is nothing to explain.
    bool Explain() const;
    /// View of a single reward; hidden while a chest is shown.
    RewardView& Reward() const { return *reward; }
    /// Returns the visible object: the chest or the reward.
    Engine::SceneObject& VisibleObject() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<RewardView> reward, listedReward; // listedReward: template for the tooltip
    Engine::Ref<Engine::Image> chest;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<RewardListTooltip> tooltip;
    PunchConfig answer{{0.2f, 0.2f, 0.2f}, 0.3f, 4}; // animation after a touch
    bool listsSingle = false;                        // single rewards are listed in the tooltip, too
    std::vector<RewardInfo> tooltipRewards;
    std::string text;
    Base::Connection click;
};

/// Shakes a lock that the player has touched. Does nothing while the lock is still shaking.
Engine::Tween ShakeLock(Engine::SceneObject& lock, const char* sound = "CascadeEventLockClick");

/// Fills the bar to `value` of `target`, and writes both into the text: "3/10".
void ShowProgress(PaddingProgressBar& bar, Engine::Text& text, int value, int target);

} // namespace Dodi
