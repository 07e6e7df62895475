#pragma once

#include "features/common/PrizeView.h"

namespace Dodi {

class WidgetBar;

/// Share of a progress bar's right end that each prize covers.
struct RewardsPaddingProgressBarSettings {
    struct Special {
        std::string SpecialView;
        float Padding = 0;
        void Describe(Base::Fields& f) { FIELDS(f, SpecialView, Padding); }
    };
    struct Usual {
        std::string Type, Subtype;
        float Padding = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Type, Subtype, Padding); }
    };
    float defaultPadding = 0;
    std::vector<Special> specialRewardsSettings;
    std::vector<Usual> rewardsSettings;

    float GetPadding(const std::string& type, const std::string& subtype) const;
    float GetPadding(const std::string& specialView) const;
    void Describe(Base::Fields& f) { FIELDS(f, defaultPadding, specialRewardsSettings, rewardsSettings); }
};

/// Next prize of an event, at the end of the progress bar on the event's button.
class WidgetPrize {
public:
    struct AnimationConfig {
        PunchConfig prizeComplete{{0.3f, 0.3f, 0}, 0.1f, 1};
        std::string prizeFx = "ui/Sparks";
        TweenConfig itemHide{0.25f, "InBack"}, itemShow{0.3f}, prizeNewTask{0.6f};
        void Describe(Base::Fields& f);
    };
    WidgetPrize(const WidgetBar& bar, const AnimationConfig& config) : bar(bar), config(config) {}
    void Describe(Base::Fields& f);

    void Show(const FeatureRewardPackConfig& pack) const;
    void Hide() const { prize->Hide(); }
    Engine::SceneObject& Object() const { return prize->Object(); }

    /// Plays the effect of a won prize.
    void PlayPrizeParticles();
    /// Plays the last step towards the prize.
    Engine::Tween CompleteTask() const;
    Engine::Tween Vanish();
    /// Replaces a won prize with the next one.
    void SwitchTo(const FeatureRewardPackConfig& next);
    /// Shows the arrival of a prize that has flown to the bar.
    Engine::Tween Land() const;
    /// Lets the first prize of a new task grow from nothing.
    Engine::Tween NewTask() const;

private:
    Engine::Sequence HideWithParticles();

    const WidgetBar& bar;
    const AnimationConfig& config;
    Engine::Ref<PrizeView> prize;
    Engine::Ref<RewardListTooltip> tooltip;
    RewardsPaddingProgressBarSettings rewardsPaddingProgressBarSettings;
    float scale = 1; // of the prize at rest
    Engine::Sequence switching;
};

} // namespace Dodi
