#pragma once

#include "features/common/PrizeView.h"

namespace Dodi {

class WidgetBar;

/// How much of the right end of a bar each prize covers.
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

/// What the button of an event says there is to win, at the end of its bar, and how one prize follows another there.
class WidgetPrize {
public:
    struct Look {
        PunchConfig prizeComplete{{0.3f, 0.3f, 0}, 0.1f, 1};
        std::string prizeFx = "ui/Sparks";
        TweenConfig itemHide{0.25f, "InBack"}, itemShow{0.3f}, prizeNewTask{0.6f};
        void Describe(Base::Fields& f);
    };
    WidgetPrize(const WidgetBar& bar, const Look& look) : bar(bar), look(look) {}
    void Describe(Base::Fields& f);

    void Show(const FeatureRewardPackConfig& pack) const;
    void Hide() const { prize->Hide(); }
    Engine::SceneObject& Object() const { return prize->Object(); }

    /// It is won.
    void PlayPrizeParticles();
    /// The last step with it: it leaps.
    Engine::Tween CompleteTask() const;
    Engine::Tween Vanish();
    /// The next one takes its place.
    void SwitchTo(const FeatureRewardPackConfig& next);
    /// Or has flown there.
    Engine::Tween Land() const;
    /// The first one: it grows out of nothing.
    Engine::Tween NewTask() const;

private:
    Engine::Sequence HideWithParticles();

    const WidgetBar& bar;
    const Look& look;
    Engine::Ref<PrizeView> prize;
    Engine::Ref<RewardListTooltip> tooltip;
    RewardsPaddingProgressBarSettings rewardsPaddingProgressBarSettings;
    float scale = 1; // at rest
    Engine::Sequence switching;
};

} // namespace Dodi
