/*
 * Fills the windows around a level with the win streak, duels, reward labels and whatever active
 * features add. The window before a level and the victory window make the same choice between a
 * feature and the streak for their bottom part. After a level the content is built from `played`,
 * so BeginLevel() has to run before those windows open; the window for the next level gets its
 * difficulty from the caller and its type from the level kinds instead.
 */
#include "meta/match3/LevelWindowsContent.h"

#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/features/FeaturesManager.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/LevelLabels.h"
#include "meta/screens/WinStreak.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>
#include <limits>

namespace Dodi {

/// Before a level nothing replaces the win streak. After a victory, any feature with a priority above 0 does.
void LevelWindowsContent::SetupBottomContent(LevelWindow window, Engine::SceneObject& parent, int difficulty) const {
    using enum WinStreakPanel::Moment;
    const bool isBefore = window == LevelWindow::Briefing;
    const bool hasStreak = WinStreakPanel::IsShownAt(*this, isBefore ? Before : Won);
    IBottomContentHandler* content = nullptr;
    int priority = 0; // only features with a higher one are shown
    // With a streak no int can exceed the bar, so the loop below finds nothing. Without one the
    // bar drops to -1, which lets in even a feature with priority 0. The comparison is strict: of
    // two features that both return 5, the first one stays.
    if (isBefore) priority = hasStreak ? std::numeric_limits<int>::max() : -1;
    for (auto* feature : context.features.GetActiveFeatures<IBottomContentHandler>())
        if (const int featurePriority = feature->BottomContentPriority(window); featurePriority > priority) {
            content = feature;
            priority = featurePriority;
        }
    // The streak depends on whether a feature was chosen, not on how its call ends, so a feature
    // that adds nothing leaves the place empty.
    if (content)
        Engine::Guarded("SetupBottomContent() of a feature", [&] { content->SetupBottomContent(window, parent); });
    else if (hasStreak)
        WinStreakPanel::Add(*this, parent, isBefore ? Before : Won, difficulty);
}

LabelX2Control* LevelWindowsContent::AddReward(Engine::SceneObject& parent, Level level) const {
    const auto original = Engine::App().content.Load<LabelX2Control>("meta/LevelReward");
    if (!original) return nullptr;
    LabelX2Control& label = Engine::Copy(*original, &parent);
    // The level is captured by value, so the label keeps its own level even after BeginLevel() has
    // replaced `played`. The captured `this` has to outlive the label.
    label.Follow([this, level] { return context.rewards.LabelValues(level.difficulty, level.type); });
    return &label;
}

void LevelWindowsContent::AddExtraMoves(Engine::SceneObject& window) const {
    if (const auto original = Engine::App().content.Load<ExtraMovesLabel>("meta/ExtraMoves"))
        Engine::Copy(*original, &window).Show(context.features, GetAdditionalMovesOnStart());
}

// --- duels

std::vector<IDuelLevelHandler*> LevelWindowsContent::Duels() const {
    auto duels = context.features.GetActiveFeatures<IDuelLevelHandler>();
    // Descending order, so the highest priority comes first; the stable sort keeps duels of equal
    // priority in the order in which the features were returned. FindDuel() and VictoryShown()
    // rely on this when they take the first match.
    std::ranges::stable_sort(duels, std::greater(), &IDuelLevelHandler::DuelPriority);
    return duels;
}

IDuelLevelHandler* LevelWindowsContent::FindDuel() const {
    const auto duels = Duels();
    const auto found = std::ranges::find_if(duels, [](auto* duel) { return duel->IsPvpEvent(); });
    return found == duels.end() ? nullptr : *found;
}

bool LevelWindowsContent::ShowPvpEvent(std::function<void()> done) {
    auto* duel = FindDuel();
    // Without a duel `done` is dropped uncalled, and only the returned false tells the caller that
    // nothing will call it.
    if (duel) duel->ShowVersus(std::move(done));
    return duel != nullptr;
}

// --- after a level

void LevelWindowsContent::VictoryShown(Engine::SceneObject& above, Engine::SceneObject& offer,
                                       Engine::SceneObject& coins) {
    coins.GetOrAdd<RewardTarget>().AcceptCoins();
    for (auto* duel : Duels())
        if (duel->ShowStanding(above)) break; // there is room for one duel
    context.features.ForeachActiveFeatures<IOpenVictoryWindowHandler>(
        [&](auto& feature) { feature.VictoryWindowShown(offer); });
}

void LevelWindowsContent::VictoryBottomShown(Engine::SceneObject& below) {
    SetupBottomContent(LevelWindow::Victory, below, played.difficulty);
}

void LevelWindowsContent::RestartShown(Engine::SceneObject& above) {
    using enum WinStreakPanel::Moment;
    if (WinStreakPanel::IsShownAt(*this, Lost)) WinStreakPanel::Add(*this, above, Lost, played.difficulty);
    if (const auto* label = AddReward(above, played)) label->UpdateGoalsVisuals(*above.Parent());
    AddExtraMoves(*above.Parent());
}

// --- before the next one

std::function<void()> LevelWindowsContent::BeginBoosterTutorial() {
    const int level = context.progress.GetMainBranchLevelNumber();
    // The order of the two checks matters: the flag is set only when the level matches. If
    // boosters unlock at level 8, a call at level 7 leaves it false, the first call at 8 sets it
    // and goes on, and a second call at 8 returns an empty function.
    if (level != context.data.LevelThatActivatesBoostersSelection || std::exchange(wasBoosterTutorialShown, true))
        return {};
    context.analytics.SendLevelEvent("level_boost_tutorial_start");
    return [this] { context.analytics.SendLevelEvent("level_boost_tutorial_finish"); };
}

void LevelWindowsContent::NextLevelShown(Engine::SceneObject& window, int levelDifficulty) {
    SetupBottomContent(LevelWindow::Briefing, window, levelDifficulty);
    // `played` still describes the last level here, so the type of the coming one is taken from
    // the level kinds.
    if (const auto* label = AddReward(window, {levelDifficulty, context.kinds.Current().type})) {
        label->Object().Rectangle()->SetAnchoredPosition({}); // in this window nothing is above the label
        label->UpdateGoalsVisuals(window);
    }
    AddExtraMoves(window);
    const auto onTutorialEnd = BeginBoosterTutorial();
    if (!onTutorialEnd) return;
    auto& tutorial = Engine::CopyOf<StaticTooltip>("meta/BoosterTutorial", &window);
    // Has to come before the routine, which takes an invisible tooltip for a finished tutorial and
    // would report the end at once.
    tutorial.Show();
    Engine::App().scenes.routines.Start(&tutorial, [&tutorial, onTutorialEnd]() -> Engine::Routine {
        co_await Engine::While([&tutorial] { return tutorial.Visible(); });
        onTutorialEnd();
    });
}

} // namespace Dodi
