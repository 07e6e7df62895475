/*
 * Builds and drives the panel that shows the goals of a level, its title and the moves that are
 * left. Setup() picks a layout by the number of goals, copies an item from a template into
 * goalsRoot for each of them, and hands the items to the caller, who updates them from then on.
 * For the reward, these items are hidden and a coin counter takes their place, laid out like a
 * single goal. The number of moves is kept in `moves` and reaches the screen through DoUpdate(),
 * which therefore has to be called regularly.
 */
#include "match3/screen/goals/GoalsPanel.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/goals/CharacterPresenter.h"
#include "match3/screen/windows/ScaleObjectAnimation.h"
#include "match3/screen/windows/TextGlyphAnimation.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/IconFactory.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Puzzle::Match3 {

void GoalsPanel::Describe(Base::Fields& f) {
    FIELDS(f, targetLayout, goalsRoot, goalTemplate, goalTemplates, oneItem, bigItem, smallItem, oneGroupRectOffset,
           bigGroupRectOffset, smallGroupRectOffset, title, movesTitle, movesCounter, character);
    f("heartsVfx", heartsVfx)("slide", slide)("deltaMovesCounterUpMilliseconds", moves.stepMs);
    FIELDS(f, delayCollectMs, maxDelayBetweenCollectMs, isBesideBoard);
}

void GoalsPanel::Enabled() {
    const Engine::Screen& screen = Engine::App().screen;
    Engine::RectTransform& rectangle = *Object().Rectangle();
    const Engine::RectTransform* canvas = rectangle.ParentRectangle();
    if (!canvas) return;
    // Saved only once: a panel that is enabled again already contains the addition from last time,
    // and would grow further.
    if (!heightWithoutNotch) heightWithoutNotch = rectangle.Height();
    constexpr float MinInset = 140; // above the content, in units of the canvas
    // Share of the screen above the safe area. If that area ends at 1800 of 2000 pixels, the share
    // is 0.1, which is 240 units on a canvas 2400 high. If it ends at 1900, the result is 120, so
    // MinInset is added instead.
    const float notch = 1 - screen.SafeArea().Max().y / screen.Size().y;
    rectangle.SetHeight(*heightWithoutNotch + std::max(MinInset, notch * canvas->Height()));
}

void GoalsPanel::Show() {
    UIWindowControlBase::Show();
    Object().SetActive(MetaGame().IsEnableGoalsPanel());
}

void GoalsPanel::SetAlpha(float alpha) { Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(alpha); }

void GoalsPanel::SetTitle(const std::string& text) const {
    title->SetText(text);
    if (auto* animation = title->Object().Get<TextGlyphAnimation>()) animation->ForceRebuild();
}

void GoalsPanel::SetLevelId(const std::string& levelId) const { SetTitle(levelId); }

GoalItemView& GoalsPanel::AddItem(std::string_view kind) const {
    // The first entry that lists the kind wins, and a kind in no entry gets goalTemplate. The copy
    // goes below goalsRoot, where the other methods look for items.
    const auto entry = std::ranges::find_if(goalTemplates, [&](auto& candidate) {
        return std::ranges::find(candidate.kinds, kind) != candidate.kinds.end();
    });
    return Engine::Copy(entry == goalTemplates.end() ? *goalTemplate : *entry->item, goalsRoot.Get());
}

/// Lays the goals out in a row or, beside the board, in a column. If there are too many, all of them are shown smaller.
/// Returns the layout of a single goal.
const GoalItemViewData& GoalsPanel::PlaceGoals(std::size_t count) const {
    const GoalItemViewData& layout = count < 2 ? oneItem : count < 3 ? bigItem : smallItem;
    // There is one gap fewer than there are goals. Four goals of 100 with gaps of 20 need 120 * 4
    // - 20 = 460.
    const Base::Vector2 needed = (layout.size + layout.groupSpacing) * static_cast<float>(count) - layout.groupSpacing;
    const float length = isBesideBoard ? needed.y : needed.x;
    const float maxLength = isBesideBoard ? layout.groupSize.y : layout.groupSize.x;
    // If there is room for 400, those 460 give a scale of about 0.87. A limit of 0 or less leaves
    // the scale at 1, which also keeps the division of groupSize below from dividing by 0.
    const float scale = length > maxLength && maxLength > 0 ? maxLength / length : 1;
    auto& grid = Engine::PartOf<Engine::GridLayout>(*goalsRoot);
    grid.SetPadding(count < 2 ? oneGroupRectOffset : count < 3 ? bigGroupRectOffset : smallGroupRectOffset);
    grid.SetCells(layout.size, layout.groupSpacing);
    goalsRoot->Rectangle()->SetAnchoredPosition(layout.groupPosition);
    // Makes up for the scale: the group is 460 long inside, and appears as 400 on the canvas.
    goalsRoot->Rectangle()->SetSize(layout.groupSize / scale);
    goalsRoot->SetLocalScale({scale, scale, 1});
    return layout;
}

std::vector<GoalItemView*> GoalsPanel::Setup(IObjectIconFactory& icons, const std::string& levelUid,
                                             ILevelObjectivesBoardComponent::ObjectiveObservers goals) {
    if (isBesideBoard)
        SetLevelId(std::to_string(MetaGame().GetLevelData(levelUid).LevelNumber));
    else
        SetTitle(GetText("match3_goals_title"));
    const GoalItemViewData& layout = PlaceGoals(goals.size());
    std::vector<GoalItemView*> items;
    // Removes the items of an earlier call, including a coin counter. The new ones get the same
    // parent, so this has to come first.
    for (auto& child : goalsRoot->Children()) child->Destroy();
    for (const ILevelObjective* goal : goals) {
        GoalItemView& item = AddItem(TypeIdOf(goal->EntityData()));
        item.Setup(icons, *goal);
        item.StopFollowing(); // GoalsView shows the progress when pieces have arrived
        item.SetData(layout);
        // GoalsView pairs items with goals by index, so the order must stay that of `goals`.
        items.push_back(&item);
    }
    moves.SkipCounting();
    return items;
}

void GoalsPanel::SetSkin(const UISkin& skin, bool keepsBackground) const {
    auto* background = Object().Get<Engine::Image>();
    if (background && !keepsBackground && skin.TopPanelBackground) background->SetSprite(skin.TopPanelBackground);
    for (auto& text : {title, movesTitle}) text->SetMaterial(skin.TitleTextMaterial);
}

GoalItemView& GoalsPanel::SwitchToCoinCollection(IObjectIconFactory& icons) {
    if (!isBesideBoard) SetTitle(GetText("match3_reward_title"));
    // The goals are hidden rather than destroyed, since GoalsView still holds their items and
    // updates them when late pieces arrive. The counter is added after this loop, or it would be
    // hidden too.
    for (auto& item : goalsRoot->Children()) item->SetActive(false);
    GoalItemView& coins = AddItem("Coin");
    coins.Setup(icons.ConstructIcon(CoinCellObjectData()));
    coins.SetData(PlaceGoals(1));
    // Done at once, because coins may be sent to the returned item right away.
    Engine::Ui::LayOut(Object());
    Engine::PopIn(coins.Object());
    return coins;
}

Engine::SceneObject* GoalsPanel::FindGoalTransform(const ILevelObjective& objective) const {
    for (const auto* item : goalsRoot->GetAllBelow<GoalItemView>())
        if (item->IsObjective(objective)) return &item->IconTransform();
    return nullptr;
}

void GoalsPanel::DoUpdate(DeltaTime dTime) {
    // Read before Tick(), to tell the start of a rise from its later steps: the hearts play only
    // in the update in which IsRising() turns true, the counter's animation with each number
    // reported while it is rising.
    const bool wasRising = moves.IsRising();
    const std::optional<int> value = moves.Tick(dTime);
    if (!value) return;
    movesCounter->SetText(std::to_string(*value));
    if (!moves.IsRising()) return;
    AnimateMovesCounter();
    if (!wasRising && !heartsVfx.empty()) Dodi::PlayEffect(heartsVfx, movesCounter->Object());
}

void GoalsPanel::AnimateMovesCounter() const { movesCounter->Object().GetOrAdd<ScaleObjectAnimation>().TryPlay(); }

Engine::SceneObject& GoalsPanel::GetMovesCounterTransform() const { return movesCounter->Object(); }

} // namespace Puzzle::Match3
