#pragma once

#include "engine/motion/Animator.h"
#include "merge/window/Widgets.h"
#include "widgets/TweenConfig.h"

namespace MergeGame {

/// Shows a quest: the wanted items, the rewards, and the button that hands the items in.
class QuestItem final : public Engine::Component {
public:
    Base::Signal<const std::string& /*chain*/, bool /*isCheat*/> CompleteRequested;
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    int slot = 0; // the quests are sorted by it; see QuestPanel::FindSlot()

    const std::string& ChainID() const { return chainId; }
    /// True for the chain of the shown quest; while that one is being paid, for the chain that comes next.
    bool Represents(const std::string& chain) const { return chain == (isComplete ? nextChainId : chainId); }
    void Show(const MergeController& game, const QuestsManager::Quest& quest);
    const Engine::SceneObject& Button() const { return completeButton->Object(); }

    // --- when it is handed in

    /// Plays the end of the quest after `delay`. Until Switch() or Hide(), the item is not updated. `nextChain` takes
    /// its place; empty: none.
    void Complete(const std::string& nextChain, float delay);
    bool IsComplete() const { return isComplete; }
    const std::string& Next() const { return nextChainId; }
    /// Returns the target for this item, or null if the quest doesn't want it.
    TargetItem* FindTarget(const KnownObjectInfo& item) const;
    /// Plays the animation for an item that has arrived at a target.
    void React(TargetItem& target);
    /// Plays how a reward leaves the quest, and returns where that is in the world.
    Base::Vector3 PlayRewardLeaving(CurrencyType reward) { return PlayRewardLeaving(RootOf(reward)); }
    Base::Vector3 PlayPresentLeaving();
    void Appear();
    /// Plays the change to the next quest. `showNext` must show it.
    void Switch(std::function<void()> showNext);
    /// Hides the quest, while its neighbours close up. Then destroys this object and calls `onGone`.
    void Hide(std::function<void()> onGone = {});

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowNew(const MergeController& game, const QuestsManager::Quest& quest);
    void ShowTargets(const MergeController& game, const QuestsManager::Quest& quest) const;
    Engine::SceneObject& RootOf(CurrencyType reward) const;
    Base::Vector3 PlayRewardLeaving(Engine::SceneObject& reward);

    std::string chainId, nextChainId;
    TargetStageList stage;
    Base::Connections clicks;
    bool isReady = false, isComplete = false;
    std::map<QuestItemType, Base::Color> colors; // of the panel; other kinds are white
    Engine::Ref<Engine::SceneObject> targetsRoot, readyMark;
    Engine::Ref<TargetItem> targetTemplate;
    Engine::Ref<Engine::Text> energy, cameras;
    Engine::Ref<Engine::Image> back;
    Engine::Ref<ItemPicture> present;                                // item that is a part of the reward
    Engine::Ref<Engine::Button> completeButton, cheatCompleteButton; // the second one is for developers
    Engine::Ref<Engine::Animator> animator, buttonAnimator;
};

/// Shows all quests side by side.
class QuestPanel final : public Engine::Component {
public:
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    void Show(MergeController& game);
    /// Sets the margin before the first quest and after the last one.
    void SetMargin(float margin);
    void ResetScrollPosition();
    /// Plays the end of a quest, which stays there until Release(). Returns null if the quest is not shown.
    Engine::Ref<QuestItem> Complete(const QuestsManager::Completion& completion, float delay);
    /// Replaces a completed quest by the next one, or hides it if there is none.
    void Release(QuestItem& completed);
    /// Returns the button that completes a quest, or null if the quest is not shown.
    const Engine::SceneObject* ButtonToComplete(const std::string& chainId) const;

    void Describe(Base::Fields& f) override;

private:
    void Refresh();
    QuestItem& Add(const QuestsManager::Quest& quest);
    /// Returns the position for a new quest. Ordinary quests get the first free one. After them, each kind of automatic
    /// quest has a fixed position.
    int FindSlot(QuestItemType kind) const;
    /// Scrolls to a quest, but only if the number of quests has changed since the last time.
    void ScrollTo(const std::string& chainId);
    /// True while a completed quest is still shown.
    bool IsPaying() const;

    Engine::Ref<MergeController> game;
    Base::Connections gameConnections;
    std::vector<Engine::Ref<QuestItem>> items;
    int scrolledFor = 0;   // number of quests at the last scrolling
    bool isOpening = true; // the first quests appear without an animation
    /// Smallest number of quests for which the player can pull the list beyond its ends. The list only scrolls to a
    /// quest that is ready if it has at least as many quests as both numbers say.
    int minElementsForScroll = 4, minElementsForReadyQuestsScroll = 3;
    Dodi::TweenConfig scrollAnimation{0.4f, "OutQuad"};
    Engine::Ref<Engine::SceneObject> content;
    Engine::Ref<QuestItem> questTemplate;
};

} // namespace MergeGame
