/*
 * Shows a reward pack as a chest or as a single reward, and explains it when touched. Show()
 * chooses the picture and stores the tooltip, its rewards and its text; HasTooltip() and Explain()
 * later decide from these what a touch brings up. The two free functions at the end stand alone:
 * one shakes a lock, the other fills a progress bar and its text.
 */
#include "features/common/PrizeView.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "meta/screens/MetaButtons.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/MultiplyBonusTooltip.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;

void PrizeView::Describe(Base::Fields& f) { FIELDS(f, reward, chest, button, listedReward, answer, listsSingle); }

void PrizeView::Created() {
    click = button->Clicked.Subscribe([this] { Explain(); });
}

Engine::SceneObject& PrizeView::VisibleObject() const {
    return chest->Object().IsActive() ? chest->Object() : reward->Object();
}

bool PrizeView::HasTooltip() const {
    // With neither rewards nor text to list, only a Multiplier has something to explain, in a
    // tooltip of its own. Otherwise it depends on whether Show() was given a tooltip to fill.
    return tooltipRewards.empty() && text.empty() ? reward->Reward().Type == "Multiplier" : static_cast<bool>(tooltip);
}

bool PrizeView::Explain() const {
    if (!HasTooltip()) return false;
    if (tooltipRewards.empty() && text.empty()) {
        MultiplyBonusTooltip::ShowFor(Object(), reward->Reward());
    } else {
        Engine::SceneObject& touched = VisibleObject();
        App().tweens.CompleteAll(touched); // restores the normal size before the animation starts
        answer.Scale(touched).SetTag(touched).TieTo(touched);
        ListRewards(*tooltip, *listedReward, tooltipRewards, Object(), text);
    }
    return true;
}

void PrizeView::Show(const FeatureRewardPackConfig& pack, RewardListTooltip* newTooltip, std::string newText) {
    const auto sprite =
        pack.PackRewardViewId.empty() ? nullptr : App().content.Load<Engine::Sprite>(pack.PackRewardViewId);
    // A chest takes both a picture and several rewards. One reward with a picture id is shown as
    // that reward with the sprite passed along; three rewards without an id show just the first.
    const bool isChest = !pack.PackRewardViewId.empty() && pack.RewardInfos.size() > 1;
    Object().SetActive(!pack.RewardInfos.empty());
    chest->Object().SetActive(isChest);
    reward->Object().SetActive(!isChest);
    if (isChest)
        chest->SetSprite(sprite);
    else if (!pack.RewardInfos.empty())
        reward->Show(pack.RewardInfos.front(), sprite);
    // A chest lists its contents even if there is a text. A single reward is listed only when
    // listsSingle is set, a tooltip is given and no text takes its place.
    const bool isListed = isChest || (listsSingle && newTooltip && newText.empty());
    tooltipRewards = isListed ? pack.RewardInfos : std::vector<RewardInfo>();
    tooltip = newTooltip;
    text = std::move(newText);
    // Has to come last, since HasTooltip() reads the reward, the list, the tooltip and the text
    // set above.
    button->SetEnabled(HasTooltip()); // else touches reach the object below
}

// Lasts until the next Show(), which sets the button anew.
void PrizeView::LetTouchesThrough() const { button->SetEnabled(false); }

void PrizeView::Hide() const { Object().SetActive(false); }

void PrizeView::SetPictureAlpha(float alpha) const {
    chest->SetAlpha(alpha);
    reward->Icon().SetAlpha(alpha);
}

Engine::Tween ShakeLock(Engine::SceneObject& lock, const char* sound) {
    if (auto* const chain = lock.Get<MetaLockChainControl>()) return chain->PlayTap();
    // A tilted lock is taken to be still shaking. A new punch would start from the tilt, so an
    // empty tween is returned instead.
    if (lock.LocalEuler().Length() > 0.01f) return {};
    App().tweens.KillAll(lock);
    if (*sound) UiManager::Instance()->SoundManager().Play(sound);
    return Engine::PunchRotation(lock, {0, 0, 20}, 0.4f, 10).SetTag(lock).TieTo(lock);
}

void ShowProgress(PaddingProgressBar& bar, Engine::Text& text, int value, int target) {
    // A value of 3 with a target of 12 fills a quarter. A target of 0 gives an empty bar instead
    // of a division by zero.
    bar.SetValue(target > 0 ? static_cast<float>(value) / static_cast<float>(target) : 0);
    text.SetText(Base::Format("{0}/{1}", value, target));
}

} // namespace Dodi
