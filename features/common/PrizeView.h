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

/// What the buttons and windows of events have in common.
namespace Dodi {

class PaddingProgressBar;
class RewardListTooltip;
class RewardView;

/// What there is to win: a reward, which may have a picture of its own, or a chest with several, which says what is in
/// it when it is touched. A multiplier says what it is good for.
class PrizeView final : public Engine::Component {
public:
    /// The text is said when it is touched, with what is in a chest.
    void Show(const FeatureRewardPackConfig& newPack, RewardListTooltip* whereToList, std::string newText = {});
    void Hide() const;
    /// Of the picture alone: the number stays as it is.
    void SetPictureAlpha(float alpha) const;
    /// To what it stands on, which asks it to explain.
    void LetTouchesThrough() const;
    /// Whether there is more to say than the picture does.
    bool HasMoreToSay() const;
    /// Says it, if so.
    bool Explain() const;
    /// Says elsewhere what is in a pack.
    void List(const FeatureRewardPackConfig& pack, RewardListTooltip& whereToList, const Engine::SceneObject& place,
              const std::string& about = {}) const;
    /// In place of which a chest may be seen.
    RewardView& Reward() const { return *reward; }
    /// One of the two.
    Engine::SceneObject& Seen() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<RewardView> reward, listedReward; // the second one is a template
    Engine::Ref<Engine::Image> chest;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<RewardListTooltip> list;
    PunchConfig answer{{0.2f, 0.2f, 0.2f}, 0.3f, 4}; // of what was touched
    bool listsSingle = false;                        // a single reward is listed as what is in a chest
    std::vector<RewardInfo> listed;
    std::string text;
    Base::Connection click;
};

/// It cannot be opened yet. Nothing happens while it is still shaking.
Engine::Tween ShakeLock(Engine::SceneObject& lock, const char* sound = "CascadeEventLockClick");

/// "3/10" on a bar that is as far.
void ShowProgress(PaddingProgressBar& bar, Engine::Text& text, int value, int target);

} // namespace Dodi
