/*
 * Puts the picture of a prize at the end of a bar and animates how it leaves, arrives and is
 * replaced, keeping the bar's right padding in step with what is shown. Vanish() and SwitchTo()
 * both run through HideWithParticles(), which notes the prize's scale before shrinking it to 0;
 * Land(), NewTask() and the steps after the shrinking bring the prize back to that noted scale.
 * The sequence that is running is kept in `switching`, so that a new one can finish it first.
 */
#include "features/common/WidgetPrize.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "features/common/WidgetBar.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;

float RewardsPaddingProgressBarSettings::GetPadding(const std::string& type, const std::string& subtype) const {
    // The first entry that matches both strings wins, so a later duplicate has no effect.
    for (const Usual& setting : rewardsSettings)
        if (setting.Type == type && setting.Subtype == subtype) return setting.Padding;
    return defaultPadding;
}

float RewardsPaddingProgressBarSettings::GetPadding(const std::string& specialView) const {
    const auto found = Base::FindBy(specialRewardsSettings, specialView, &Special::SpecialView);
    return found ? found->Padding : defaultPadding;
}

void WidgetPrize::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, prizeComplete, prizeFx, itemHide, itemShow, prizeNewTask);
}

void WidgetPrize::Describe(Base::Fields& f) { FIELDS(f, prize, tooltip, rewardsPaddingProgressBarSettings); }

void WidgetPrize::Show(const FeatureRewardPackConfig& pack) const {
    prize->Show(pack, tooltip.Get());
    // An empty pack leaves the padding as it was. Otherwise the pack's own view decides, or else
    // its first reward; further rewards do not count.
    if (pack.RewardInfos.empty()) return;
    const RewardInfo& first = pack.RewardInfos.front();
    const auto& paddings = rewardsPaddingProgressBarSettings;
    bar.SetRightPadding(pack.PackRewardViewId.empty() ? paddings.GetPadding(first.Type, first.Subtype)
                                                      : paddings.GetPadding(pack.PackRewardViewId));
}

void WidgetPrize::PlayPrizeParticles() {
    scale = Object().LocalScale().x;
    PlayEffectAt(config.prizeFx, *Object().Parent(), Object()); // the prize may go before the effect ends
    Engine::App().haptics.Play(Engine::Haptic::Success);
}

Engine::Tween WidgetPrize::CompleteTask() const { return config.prizeComplete.Scale(Object()).TieTo(Object()); }

Engine::Sequence WidgetPrize::HideWithParticles() {
    // An earlier switch has to reach its end before PlayPrizeParticles() reads the scale. A value
    // read halfway, such as 0.4, would become the size at rest.
    switching.CompleteAll();
    PlayPrizeParticles();
    return Engine::NewSequence().Append(config.itemHide.Scale(Object(), 0));
}

Engine::Tween WidgetPrize::Vanish() {
    switching = HideWithParticles();
    // The scale is restored after hiding, so that the prize does not flash up and the next Show()
    // does not present it at size 0.
    switching.Append([this] {
        Hide();
        Object().SetLocalScale(Vector3::One * scale);
    });
    return switching.TieTo(Object());
}

void WidgetPrize::SwitchTo(const FeatureRewardPackConfig& next) {
    switching = HideWithParticles();
    // `next` is captured by value, because this step runs after SwitchTo() has returned.
    switching.Append([this, next] { Show(next); });
    switching.Append(config.itemShow.Scale(Object(), scale)).TieTo(Object());
}

Engine::Tween WidgetPrize::Land() const {
    Object().SetLocalScale(Vector3::One * scale);
    PlayEffect(config.prizeFx, Object());
    return Engine::PunchScale(Object(), {-0.15f, -0.15f, 0}, 0.2f, 2).TieTo(Object());
}

Engine::Tween WidgetPrize::NewTask() const { return config.prizeNewTask.PopIn(Object(), scale).TieTo(Object()); }

} // namespace Dodi
