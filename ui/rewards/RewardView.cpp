/*
 * Turns rewards into pictures and texts, and plays their arrival at a target. RewardView::Show()
 * combines the sprite from FindRewardSprite() with the text from AmountText(), and ShowRewards()
 * and ListRewards() make such views from a template after WithPictures() has dropped rewards
 * without a sprite. RewardTarget::Find() chooses where a reward goes, and Receive() plays the
 * effects there and raises the counter. A view remembers its reward, so that its text can be
 * written again in another language.
 */
#include "ui/rewards/RewardView.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "sdk/device/Culture.h"
#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardVariants.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

// A function registered for the type is asked first. If it gives nothing, the icons are searched
// for type and subtype, then for the type alone, so "Currency Hard" wins over "Currency".
std::shared_ptr<Engine::Sprite> RewardIconsConfig::Find(const RewardInfo& reward) const {
    const auto& pictures = App().The<RewardPictures>().OfType;
    if (const auto found = pictures.find(reward.Type); found != pictures.end())
        if (auto picture = found->second(reward)) return picture;
    for (const std::string& key : {reward.Type + ' ' + reward.Subtype, reward.Type})
        if (const auto found = icons.find(key); found != icons.end()) return found->second;
    return nullptr;
}

// Keeps the order. Each reward that is dropped is logged as an error by FindRewardSprite().
std::vector<RewardInfo> WithPictures(std::span<const RewardInfo> rewards) {
    std::vector<RewardInfo> result(rewards.begin(), rewards.end());
    std::erase_if(result, [](const RewardInfo& reward) { return !FindRewardSprite(reward); });
    return result;
}

std::shared_ptr<Engine::Sprite> FindRewardSprite(const RewardInfo& reward) {
    const auto icons = App().content.Load<RewardIconsConfig>("Records/RewardIcons");
    auto picture = icons ? icons->Find(reward) : nullptr;
    if (!picture)
        Engine::Log::Error(Base::Format("Cannot create reward item {0} {1} in config {2}", reward.Type, reward.Subtype,
                                        "RewardIcons"));
    return picture;
}

/// Returns "3d 10s"; a single day counts as hours.
static std::string ExactTime(Base::TimeSpan time) {
    // One day and 5 hours become 29 hours (5 + 24 * 1), while two days and 5 hours keep their
    // days. Parts that are zero are left out, so a time of zero gives an empty text.
    const int days = time.Days() == 1 ? 0 : time.Days();
    const std::pair<int, const char*> parts[] = {{days, "timer.days"},
                                                 {time.Hours() + 24 * (time.Days() - days), "timer.hours"},
                                                 {time.Minutes(), "timer.minutes"},
                                                 {time.Seconds(), "timer.seconds"}};
    std::string text;
    for (const auto& [count, term] : parts)
        if (count > 0) text += (text.empty() ? "" : " ") + std::to_string(count) + Engine::Translate(term);
    return text;
}

std::string AmountText(const RewardInfo& reward, AmountStyle style) {
    if (reward.IsTimer()) {
        const auto time = Base::TimeSpan::FromMinutes(reward.Amount);
        if (style == AmountStyle::Exact) return ExactTime(time);
        // Exactly 60 minutes are written in minutes, but as an hour with AmountStyle::Hours. In
        // both styles, 90 minutes are written exactly and 120 as hours only.
        const int maxMinutes = style == AmountStyle::Hours ? 59 : 60;
        if (reward.Amount <= maxMinutes) return FormatMinutesOnly(time);
        const bool hasMinutes = reward.Amount % 60 != 0; // presents that were not taken are added up
        return hasMinutes ? ExactTime(time) : FormatHoursOnly(time);
    }
    return std::string(reward.Sign()) + (style == AmountStyle::Exact
                                             ? NumbersExtensions::ToStringSeparateThousands(reward.Amount)
                                             : std::to_string(reward.Amount));
}

void RewardView::Describe(Base::Fields& f) {
    FIELDS(f, icon, text, timerBadge, variants, style, drawOneCount, hasStaticTextStyle, showDelay, showDuration,
           scaleDelay, scaleDuration, scaleCurve, showFxDelay, fx);
}

void RewardView::Created() {
    connections += App().languages.Changed.Subscribe([this] {
        if (!reward.Type.empty()) WriteAmount(reward);
    });
}

void RewardView::WriteAmount(const RewardInfo& shownReward) const { text->SetText(AmountText(shownReward, style)); }

/// Returns false if there is no picture. Its place stays empty then.
static bool ShowPicture(Engine::Image& icon, std::shared_ptr<Engine::Sprite> picture) {
    icon.SetEnabled(picture != nullptr);
    icon.SetSprite(std::move(picture));
    return icon.IsEnabled();
}

void RewardView::Show(const RewardInfo& newReward, const std::shared_ptr<Engine::Sprite>& ownPicture) {
    reward = newReward;
    hasOwnPicture = ownPicture != nullptr;
    // With an own picture no sprite is searched, so an unknown reward logs no error.
    const bool isKnown = ShowPicture(*icon, ownPicture ? ownPicture : FindRewardSprite(reward));
    WriteAmount(reward);
    // An amount of 1 is hidden unless drawOneCount is set or the reward is a time. Zero is hidden
    // in any case, and so is the amount of a reward without a picture.
    ShowAmount(isKnown && reward.Amount > (drawOneCount || reward.IsTimer() ? 0 : 1));
    if (timerBadge) timerBadge->SetActive(isKnown && reward.IsTimer());
    if (!variants) return;
    // Coins without an own picture are shown by the variants in place of the icon. The usual text
    // is hidden then, since a variant may have a text for the amount.
    const bool isSum = reward.IsHardCurrency() && !ownPicture;
    // Both are set either way, because the same view may have shown another kind of reward before.
    variants->Object().SetActive(isSum);
    icon->Object().SetActive(!isSum);
    if (!isSum) return;
    ShowAmount(false);
    variants->SelectForAmount(reward.Amount);
}

void RewardView::Show(std::shared_ptr<Engine::Sprite> picture, const std::string& amount) {
    // The empty type keeps the handler from Created() from writing over this text when the
    // language changes.
    reward = {};
    ShowPicture(*icon, std::move(picture));
    text->SetText(amount);
}

void RewardView::ShowAmount(bool isShown) const { text->Object().SetActive(isShown); }

// Null leaves the material as it is. With hasStaticTextStyle, times keep the one of the template,
// while other amounts still change.
void RewardView::SetTextMaterial(const std::shared_ptr<Engine::Material>& material) const {
    if (material && !(hasStaticTextStyle && reward.IsTimer())) text->SetMaterial(material);
}

// Hides the text at once and returns a sequence that shows it after showDelay and counts from zero
// to the amount. Growth and effect have delays of their own, counted from the same start.
Engine::Sequence RewardView::CountUp() {
    // The sound stops in the destructor, so it ends with the counting, and also if the sequence is
    // dropped halfway and its callbacks release the loop.
    struct Loop {
        Modules::Sound::SoundHandle sound = PlaySound("ui_counter_loop");
        ~Loop() {
            if (auto* sounds = Modules::Sound::SoundManager::Current()) sounds->Stop(sound);
        }
    };
    auto& number = text->Object();
    number.SetActive(false);
    const auto write = [this](float progress) {
        RewardInfo part = reward;
        // Rounded down: a reward of 7 shows 3 at half of the time, and 7 only at the end.
        part.Amount = static_cast<int>(progress * static_cast<float>(reward.Amount));
        WriteAmount(part);
    };
    const auto grow = [this](float progress) {
        text->Object().SetLocalScale(Base::Vector3::One * scaleCurve.At(progress));
    };
    Engine::Sequence counting = Engine::NewSequence();
    // Shared by the callbacks that start and stop the sound. The inner pointer is empty until the
    // first of them runs, so nothing is heard during the delay.
    const auto loop = std::make_shared<std::unique_ptr<Loop>>();
    counting.Insert(showDelay, [this, loop, write] {
        text->Object().SetActive(true);
        // Replaces the full amount that Show() has written.
        write(0);
        PlaySound("ui_counter_start");
        *loop = std::make_unique<Loop>();
    });
    counting.Insert(showDelay, Engine::Over(showDuration, write).SetEase(Engine::Ease::Linear));
    counting.Insert(showDelay + showDuration, [loop] { loop->reset(); });
    // Linear, so that scaleCurve alone shapes the growth.
    counting.Insert(scaleDelay, Engine::Over(scaleDuration, grow).SetEase(Engine::Ease::Linear));
    counting.Insert(showFxDelay, [this] { PlayEffect(fx, text->Object()); });
    // The steps use this view, so they must not go on without its object.
    counting.TieTo(Object());
    return counting;
}

void RewardView::AddGlow(const Engine::SceneObject& original, float scale) {
    glow = &Object().AddChild("Glow"); // an object of its own, because animations may scale the copy
    glow->Add<Engine::RectTransform>().SetSize({});
    glow->SetAsFirstSibling();
    glow->SetLocalScale(Base::Vector3::One * scale);
    Engine::Copy(original, glow.Get());
}

// Shrinks the object from AddGlow() together with the copy inside it. Without a glow the tween is
// empty, so callers need not check.
Engine::Tween RewardView::HideGlow() const {
    constexpr float seconds = 0.2f;
    return glow ? Engine::ScaleTo(*glow, {}, seconds) : Engine::Tween();
}

std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const RewardView& original,
                                                 std::span<const RewardInfo> rewards) {
    // Removes all children of the parent, even those that are not views of rewards.
    for (auto& old : parent.Children()) old->Destroy();
    std::vector<Engine::Ref<RewardView>> views;
    for (const RewardInfo& reward : WithPictures(rewards)) {
        auto& view = Engine::Copy(original, &parent);
        view.Show(reward);
        views.emplace_back(&view);
    }
    return views;
}

std::vector<Engine::Ref<RewardView>> ShowRewards(Engine::SceneObject& parent, const char* original,
                                                 std::span<const RewardInfo> rewards) {
    return ShowRewards(parent, *App().content.Load<RewardView>(original), rewards);
}

// --- RewardTarget

/// Targets of a frame take precedence over those of the frames below it.
RewardTarget* RewardTarget::Find(const RewardInfo& reward) {
    // A match in another frame replaces the one found so far, while within a frame the first match
    // stays. Which frame wins therefore depends on the order in which FindAll() gives the targets.
    RewardTarget* found = nullptr;
    const BaseFrame* frameOfFound = nullptr;
    for (RewardTarget* target : App().scenes.FindAll<RewardTarget>()) {
        const auto* frame = target->Object().GetAbove<BaseFrame>();
        // objects of a hidden frame may still be enabled
        const bool isSeen = target->IsEnabled() && (!frame || frame->IsActive());
        // `found` is checked as well, because a target outside of all frames has a null frame,
        // which equals the initial frameOfFound, and would be skipped.
        if (!isSeen || !target->Takes(reward) || (found && frame == frameOfFound)) continue;
        found = target;
        frameOfFound = frame;
    }
    return found;
}

bool RewardTarget::Takes(const RewardInfo& reward) const {
    // "Currency" takes every subtype, "Currency Hard" only that one. "LevelButton" stands for all
    // rewards that answer yes to IsLevelButtonTarget().
    return std::ranges::any_of(rewardTypes, [&](const std::string& type) {
        if (type == "LevelButton") return reward.IsLevelButtonTarget();
        return type == reward.Type || type == reward.Type + ' ' + reward.Subtype;
    });
}

MetaScreenStatisticsContainer* RewardTarget::Counter() const {
    return Object().GetAbove<MetaScreenStatisticsContainer>();
}

// Adds one reward to what the target shows. `isLast` marks the last arrival, which may get a
// stronger pulse.
void RewardTarget::Receive(const RewardInfo& reward, bool isLast, const RewardGreeting& greeting) const {
    const auto isUsedInLevels = [](const std::string& type) {
        return type == "LevelButton" || RewardInfo{type}.IsLevelButtonTarget();
    };
    // A wide target pulses by 0.1 instead of 0.2, and by 0.16 instead of 0.32 in the finale.
    const float strength = Object().Rectangle()->Width() > 400 ? 0.5f : 1; // a large button needs less to be seen
    const bool isFinale = isLast && hasFinale && std::ranges::any_of(rewardTypes, isUsedInLevels);
    if (isFinale)
        Engine::Pulse(Object(), 0.32f * strength, 0.6f, 6);
    else
        Engine::Pulse(Object(), 0.2f * strength);
    PlayEffect("ui/Sparks", Object());
    // A sound given by the greeting replaces the one of the target, even if it is empty.
    PlaySound(greeting.arrivalSound.value_or(arrivalSound));
    auto* const counter = isCounted ? Counter() : nullptr;
    // With a counter the usual vibration is left out, because the counter brings its own. One that
    // the greeting asks for is played in any case.
    if (greeting.arrivalHaptic || !counter) App().haptics.Play(greeting.arrivalHaptic.value_or(arrivalHaptic));
    // Added to the count that is shown, not read from the balance, so each arrival adds its own
    // part: from 100, rewards of 20 and 30 lead to 120 and 150.
    if (counter) counter->ShowCount(counter->Count() + reward.Amount); // also vibrates
    // Raised last, so that listeners find the counter already changed.
    Landed.Raise(reward);
}

void RewardTarget::AcceptCoins() {
    rewardTypes = {"Currency Hard"};
    isCounted = true;
    arrivalSound.clear(); // the flight of the coins has its own sound
}

// Lowers the counter but never raises it: a count of 120 becomes 100 with a limit of 100, and
// stays with 150. A negative limit shows 0. Limited is raised even if there is no counter.
void RewardTarget::ShowAtMost(int count) const {
    if (auto* counter = Counter(); counter && counter->Count() > count) counter->ShowCount(std::max(count, 0));
    Limited.Raise(count);
}

void ListRewards(RewardListTooltip& tooltip, const RewardView& original, std::span<const RewardInfo> rewards,
                 const Engine::SceneObject& target, const std::string& text) {
    tooltip.ClearRewards();
    tooltip.SetText(text);
    const std::vector<RewardInfo> shownRewards = WithPictures(rewards);
    // Counted after the filter, so that no room is kept for rewards without a picture.
    tooltip.SetItemsCapacity(static_cast<int>(shownRewards.size()));
    for (const RewardInfo& reward : shownRewards)
        tooltip.CreateRewardItem(original.Object()).Get<RewardView>()->Show(reward);
    tooltip.ShowAt(target);
}

// Only fills the tooltip: its text and place are left to the caller. All items get the same
// amount, and a null sprite leaves its place empty.
void ListItems(RewardListTooltip& tooltip, const RewardView& original,
               std::span<const std::shared_ptr<Engine::Sprite>> items, const std::string& amount) {
    tooltip.ClearRewards();
    tooltip.SetItemsCapacity(static_cast<int>(items.size()));
    for (const auto& item : items) tooltip.CreateRewardItem(original.Object()).Get<RewardView>()->Show(item, amount);
}

} // namespace Dodi
