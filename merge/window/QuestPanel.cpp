/*
 * Keeps a row of quest items in step with the game's active quests, and plays how a finished quest
 * makes room for the next. Signals of the game lead to QuestPanel::Refresh(), which hides items
 * whose quest is over, adds new ones and updates the rest. A finished quest leaves this cycle:
 * Complete() marks its item, and Refresh() then leaves it alone until Release() switches it to the
 * next quest or hides it. Release() must follow each successful Complete(), because in between
 * IsBusy answers true and new common quests are held back.
 */
#include "merge/window/QuestPanel.h"

#include "app/configs/Environment.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"

namespace MergeGame {

using Base::Vector3;

namespace {

/// Shows or hides a reward, which plays an idle animation while it is there.
void ShowReward(Engine::SceneObject& root, bool isShown) {
    root.SetActive(isShown);
    if (isShown) Engine::PartOf<Engine::Animator>(root).Play("Idle");
}

// The parent of the text is the root of the whole reward, so an amount of 0 hides the picture
// along with the number.
void ShowAmount(Engine::Text& text, int amount) {
    ShowReward(*text.Object().Parent(), amount > 0);
    text.SetText("x" + std::to_string(amount));
}

} // namespace

// --- a quest

void QuestItem::Describe(Base::Fields& f) {
    FIELDS(f, targetsRoot, targetTemplate, readyMark, back, energy, cameras, present, completeButton,
           cheatCompleteButton, colors, animator, buttonAnimator);
}

void QuestItem::Created() {
    for (const auto& button : {completeButton, cheatCompleteButton})
        connections += button->Clicked.Subscribe([this, isCheat = button == cheatCompleteButton] {
            // Passes a copy, so the argument stays the same even if a subscriber makes this item
            // show another chain.
            CompleteRequested.Raise(std::string(chainId), isCheat);
        });
    cheatCompleteButton->Object().SetActive(Dodi::Environment::Settings().isCheatPanelEnabled);
}

// Builds what stays the same for as long as the quest is shown. The progress of the targets and
// the state of the button are left to Show(), which calls this first.
void QuestItem::ShowNew(const MergeController& game, const QuestsManager::Quest& quest) {
    chainId = quest.ChainID();
    stage = quest.Stage;
    // Lets Show() notice the change to ready, and play the button's animation, even if the new
    // quest is ready from the start.
    isReady = false;
    const auto color = colors.find(quest.Chain->Kind);
    back->SetColor(color == colors.end() ? Base::Color::White : color->second);
    clicks.Clear();
    while (targetsRoot->ChildCount() > 0) targetsRoot->Child(0).DestroyNow();
    // The copies are still empty here. ShowTargets() fills them by index, so their order has to
    // match the stage list.
    for (std::size_t i = 0; i < stage.StageList.size(); ++i)
        clicks +=
            Engine::Copy(*targetTemplate, targetsRoot.Get()).Pressed.Subscribe([this](const KnownObjectInfo& info) {
                TargetPressed.Raise(info);
            });
    const float neededWidth =
        targetTemplate->Object().Rectangle()->Width() * static_cast<float>(stage.StageList.size());
    const float width = targetsRoot->Parent()->Rectangle()->Width();
    // Shrinks the row if it is too wide, but doesn't enlarge it: 4 targets of 100 in a width of
    // 300 get the scale 0.75. The lower limit of 1 prevents a division by zero when there are no
    // targets.
    targetsRoot->SetLocalScale(Vector3::One * std::min(1.0f, width / std::max(neededWidth, 1.0f)));
    ShowAmount(*energy, stage.Rewards.EnergyRewardAmount);
    ShowAmount(*cameras, stage.Rewards.CamerasRewardAmount);
    const auto& items = stage.Rewards.StackItemReward;
    ShowReward(*present->Object().Parent(), !items.empty());
    // Only the first item is pictured, even if the reward has several.
    if (!items.empty()) present->Show(game.Board().Config, items.front().Type, items.front().Stage);
}

void QuestItem::ShowTargets(const MergeController& game, const QuestsManager::Quest& quest) const {
    std::size_t i = 0;
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>(Engine::Inactive::Too)) {
        if (i >= stage.StageList.size()) break;
        const QuestTarget& wanted = stage.StageList[i];
        // A target without an entry in FreeCounts counts as having none of its items yet.
        target->Show(game.Board().Config, wanted, i < quest.FreeCounts.size() ? quest.FreeCounts[i] : 0,
                     game.Bank().IsExistsInShop(wanted.Type, wanted.Stage));
        target->SetTutorialAffectedActive(game.Tutorials().KnowsWindow());
        if (quest.IsReady) target->HideMarks(); // the button shows it already
        ++i;
    }
}

void QuestItem::Show(const MergeController& game, const QuestsManager::Quest& quest) {
    const auto isSameItem = [](const QuestTarget& a, const QuestTarget& b) {
        return a.Type == b.Type && a.Stage == b.Stage;
    };
    // The chain alone is not enough to recognize a quest, since a chain can go on with another
    // stage. If the wanted items are the same too, the existing targets are kept and only updated.
    if (chainId != quest.ChainID() || !std::ranges::equal(stage.StageList, quest.Stage.StageList, isSameItem))
        ShowNew(game, quest);
    // Only adds the name of the object to the log; the exception still reaches the caller.
    try {
        ShowTargets(game, quest);
    } catch (...) {
        Engine::Log::Error("Exception at " + Object().Name());
        throw;
    }
    // The exchange runs first, so the second isReady is already the new value. The result is true
    // only for the step from not ready to ready, and later refreshes don't repeat the animation.
    const bool becomesReady = !std::exchange(isReady, quest.IsReady) && isReady;
    completeButton->Object().SetActive(isReady);
    completeButton->SetEnabled(true);                         // after Complete()
    completeButton->SetInteractable(!game.Quests().IsBusy()); // only one at a time
    readyMark->SetActive(isReady);
    if (becomesReady) buttonAnimator->Play("Button_Animation_Show");
}

// Sets the next chain and the mark at once, not after the delay: from now on Represents() answers
// for the next chain, so Refresh() doesn't add a second item for it.
void QuestItem::Complete(const std::string& nextChain, float delay) {
    nextChainId = nextChain;
    isComplete = true;
    isReady = false;
    completeButton->SetEnabled(false); // still visible for a moment
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>()) target->PlayCollected();
    Engine::CallAfter(delay, *this, [this] {
        readyMark->SetActive(false);
        buttonAnimator->Play("Complete");
        animator->Play("Complete");
    });
}

// If two targets want the same item, the first one is returned.
TargetItem* QuestItem::FindTarget(const KnownObjectInfo& item) const {
    for (TargetItem* target : targetsRoot->GetAllBelow<TargetItem>())
        if (target->Item() == item) return target;
    return nullptr;
}

void QuestItem::React(TargetItem& target) {
    target.PlayReact();
    animator->Play("QuestItemView_React");
}

// Anything but energy leads to the cameras, so this is only meant for these two currencies.
Engine::SceneObject& QuestItem::RootOf(CurrencyType reward) const {
    return *(reward == CurrencyType::Energy ? energy : cameras)->Object().Parent();
}

Vector3 QuestItem::PlayPresentLeaving() { return PlayRewardLeaving(*present->Object().Parent()); }

Vector3 QuestItem::PlayRewardLeaving(Engine::SceneObject& reward) {
    Engine::PartOf<Engine::Animator>(reward).Play("Fly");
    return reward.Position();
}

void QuestItem::Appear() { animator->Play("Show"); }

void QuestItem::Switch(std::function<void()> showNext) {
    animator->Play("QuestChange");
    // Waits for as long as the animation started in the line before, whose length is read from the
    // animator.
    Engine::CallAfter(animator->Current().length, *this, [this, showNext = std::move(showNext)] {
        // These three must change before showNext() leads to Refresh(). With the mark still set,
        // the item would be skipped; with the old chain, it would be taken for a quest that is
        // over, and hidden.
        isComplete = false;
        chainId = nextChainId;
        // Makes Show() rebuild the targets even if the same chain asks for the same items again.
        stage = {};
        showNext();
    });
}

void QuestItem::Hide(std::function<void()> onGone) {
    if (!isComplete) // otherwise they disappear with the quest
        for (auto* target : targetsRoot->GetAllBelow<TargetItem>()) target->Object().SetActive(false);
    animator->Play("AbsoluteHide");
    const float seconds = animator->Current().length;
    Engine::RectTransform& rect = *Object().Rectangle();
    // Only the width shrinks, in the same time as the animation runs; the object is destroyed when
    // both are over.
    Engine::SizeTo(rect, {0, rect.Height()}, seconds);
    Engine::CallAfter(seconds, *this, [this, onGone = std::move(onGone)] {
        Object().Destroy();
        if (onGone) onGone();
    });
}

// --- the panel

void QuestPanel::Describe(Base::Fields& f) {
    FIELDS(f, content, questTemplate, scrollAnimation, minElementsForScroll, minElementsForReadyQuestsScroll);
}

void QuestPanel::Show(MergeController& newGame) {
    game = &newGame;
    // The list is emptied first, so nothing that runs during the destruction finds the old items
    // in it.
    for (const auto& item : std::exchange(items, {})) // of the last game
        if (item) item->Object().DestroyNow();
    gameConnections.Clear();
    gameConnections += game->Quests().Changed.Subscribe([this] { Refresh(); });
    gameConnections += game->Bank().OnSmallPurchasesRefresh.Subscribe([this] { Refresh(); });
    gameConnections +=
        game->Tutorials().Saving.Subscribe([this] { Refresh(); }); // the main tutorial hides parts of the targets
    // The quests hold this function and may call it when the panel is gone; the answer is then
    // false.
    game->Quests().IsBusy = [self = Engine::Ref(this)] { return self && self->IsPaying(); };
    scrolledFor = 0;
    Engine::PartOf<Engine::ScrollView>(Object()).SetPosition(Engine::Axis::Horizontal, 0);
    isOpening = true;
    Refresh();
    isOpening = false;
}

bool QuestPanel::IsPaying() const {
    return std::ranges::any_of(items, [](auto& item) { return item && item->IsComplete(); });
}

Engine::Ref<QuestItem> QuestPanel::Complete(const QuestsManager::Completion& completion, float delay) {
    // Skips an item that is already being paid, even if its chain has the same name.
    const auto found = std::ranges::find_if(
        items, [&](auto& item) { return !item->IsComplete() && item->ChainID() == completion.Done.ChainID(); });
    if (found == items.end()) {
        Engine::Log::Warning("Null view for " + completion.Done.ChainID());
        return {};
    }
    (*found)->Complete(completion.NextChainID, delay);
    return *found;
}

// Ends what Complete() began. With a next quest, the item is reused: Switch() clears its mark, and
// Refresh() fills it. The sound and the entrance are only for a different chain, not for the next
// stage of the same one.
void QuestPanel::Release(QuestItem& completed) {
    if (!completed.Next().empty())
        return completed.Switch([this, &completed, isNewChain = completed.Next() != completed.ChainID()] {
            if (!game) return; // the player has left the board
            if (isNewChain) game->PlaySound("new_goal");
            Refresh();
            if (isNewChain) completed.Appear();
        });
    // The item stays in the list, still marked as complete, until it has disappeared. The
    // Refresh() after that can add the common quests that were held back.
    completed.Hide([this, &completed] {
        std::erase(items, Engine::Ref(&completed));
        Refresh();
    });
}

int QuestPanel::FindSlot(QuestItemType kind) const {
    constexpr int Ordinary = 1000;
    if (kind != QuestItemType::Common) return Ordinary + static_cast<int>(kind);
    // Finds the first gap in one pass, which works only on a sorted list. With the slots 0, 1, 3
    // and 1002, the counter goes to 1, then 2, and stays there.
    int slot = 0; // items are sorted by their slots
    for (const auto& item : items) slot += item->slot == slot;
    return slot;
}

QuestItem& QuestPanel::Add(const QuestsManager::Quest& quest) {
    QuestItem& added = Engine::Copy(*questTemplate, content.Get());
    added.slot = FindSlot(quest.Chain->Kind);
    added.CompleteRequested
        .Subscribe([this](const std::string& chain, bool isCheat) {
            if (!game) return;
            if (isCheat) return game->Quests().CompleteByCheat(chain);
            game->Quests().OnPressRequest(chain);
        })
        .Release();
    added.TargetPressed.Subscribe([this](const KnownObjectInfo& info) { TargetPressed.Raise(info); }).Release();
    added.Object().SetName(quest.ChainID());
    // The first item with a higher slot. Inserting before it keeps the list sorted, and the object
    // is placed right after its left neighbour to match.
    const auto next = std::ranges::find_if(items, [&added](auto& item) { return item->slot > added.slot; });
    // Quests that are disappearing are still among the child objects.
    if (next == items.begin())
        added.Object().SetAsFirstSibling();
    else
        added.Object().SetSiblingIndex((*(next - 1))->Object().SiblingIndex() + 1);
    if (!isOpening && quest.Chain->Kind == QuestItemType::Common) added.Appear();
    items.insert(next, &added);
    return added;
}

void QuestPanel::Refresh() {
    if (!game || !game->GameStarted()) return;
    const auto& quests = game->Quests().ActiveQuests();
    // Handles quests that ended without Complete(): they leave the list at once, while their
    // objects play the end and destroy themselves.
    std::erase_if(items, [&](const Engine::Ref<QuestItem>& item) {
        const bool isOver = !item->IsComplete() &&
                            std::ranges::find(quests, item->ChainID(), &QuestsManager::Quest::ChainID) == quests.end();
        if (isOver) item->Hide();
        return isOver;
    });
    const bool isPaying = IsPaying();
    for (const QuestsManager::Quest& quest : quests) {
        // Also finds an item that is still being paid if this quest comes next in it, so no second
        // item is added.
        const auto found = std::ranges::find_if(items, [&](auto& item) { return item->Represents(quest.ChainID()); });
        if (found == items.end() && quest.Chain->Kind == QuestItemType::Common) {
            // Other kinds of quests don't wait, as they have fixed slots of their own.
            if (isPaying) continue; // it appears when the completed quest has gone
            if (!isOpening) game->PlaySound("new_goal");
        }
        QuestItem& item = found == items.end() ? Add(quest) : **found;
        if (!item.IsComplete()) item.Show(*game, quest);
    }
    Engine::PartOf<Engine::ScrollView>(Object()).ends = static_cast<int>(items.size()) < minElementsForScroll
                                                            ? Engine::ScrollView::Ends::Clamped
                                                            : Engine::ScrollView::Ends::Elastic;
    const auto ready = std::ranges::find(quests, true, &QuestsManager::Quest::IsReady);
    if (ready == quests.end()) return;
    // New quests get their positions in the next frame.
    Engine::CallAfter(0, *this, [this, id = ready->ChainID()] { ScrollTo(id); });
}

void QuestPanel::SetMargin(float margin) {
    auto& row = Engine::PartOf<Engine::RowLayout>(*content);
    Engine::Padding padding = row.GetPadding();
    padding.left = padding.right = margin;
    row.SetPadding(padding);
}

void QuestPanel::ResetScrollPosition() {
    Engine::PartOf<Engine::ScrollView>(Object()).SetPosition(Engine::Axis::Horizontal, 0);
}

void QuestPanel::ScrollTo(const std::string& chainId) {
    const auto found = std::ranges::find_if(items, [&](auto& item) { return item->Represents(chainId); });
    const int count = static_cast<int>(items.size());
    // The exchange comes last on purpose: a call that fails one of the other tests doesn't use up
    // the scroll for this number of quests.
    if (count < std::max(minElementsForScroll, minElementsForReadyQuestsScroll) || found == items.end() ||
        std::exchange(scrolledFor, count) == count)
        return;
    // Half of the quest before it stays visible.
    auto& scroll = Engine::PartOf<Engine::ScrollView>(Object());
    const float width = items.front()->Object().Rectangle()->Width();
    const float hidden = scroll.Content()->Width() - scroll.Viewport().Width();
    // All quests are taken to be as wide as the first. For index 2 and a width of 300, the
    // distance is 450; with 600 hidden, the list scrolls to 0.75. Index 0 gives a negative
    // distance, which is clamped to the start.
    const float distance = width * (static_cast<float>(found - items.begin()) - 0.5f);
    scrollAnimation.Run(Engine::ScrollTo(scroll, Engine::Axis::Horizontal,
                                         hidden > 0 ? Base::Clamp01(distance / hidden) : 0, scrollAnimation.duration));
}

const Engine::SceneObject* QuestPanel::ButtonToComplete(const std::string& chainId) const {
    for (auto& item : items)
        if (item && !item->IsComplete() && item->ChainID() == chainId) return &item->Button();
    return nullptr;
}

} // namespace MergeGame
