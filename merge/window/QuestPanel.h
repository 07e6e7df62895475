#pragma once

#include "engine/motion/Animator.h"
#include "merge/window/Widgets.h"
#include "widgets/TweenConfig.h"

namespace MergeGame {

/// A quest: what is wanted, what it brings, and the button that hands it in.
class QuestItem final : public Engine::Component {
public:
    Base::Signal<const std::string& /*chain*/, bool /*whatever lies on the board*/> CompleteRequested;
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    int slot = 0; // its place among the others

    const std::string& ChainID() const { return chainId; }
    /// True for the chain of the shown quest; while that one is being paid, for the chain that comes next.
    bool IsPlaceOf(const std::string& chain) const { return chain == (isComplete ? next : chainId); }
    void Show(const MergeController& game, const QuestsManager::Quest& quest);
    const Engine::SceneObject& Button() const { return completeButton->Object(); }

    // --- when it is handed in

    /// Plays the end of the quest after `delay`; until Switch() or Hide() the item shows no news. `nextChain` takes its
    /// place; empty: none does.
    void Complete(const std::string& nextChain, float delay);
    bool IsComplete() const { return isComplete; }
    const std::string& Next() const { return next; }
    /// Where such an item goes; null when nobody wants it here.
    TargetItem* FindTarget(const KnownObjectInfo& item) const;
    /// Something has come to one of its targets.
    void React(TargetItem& target);
    /// What it has for this leaves it. Answers from where.
    Base::Vector3 LetGo(CurrencyType reward) { return LetGo(RootOf(reward)); }
    Base::Vector3 LetGoOfPresent();
    void Appear();
    /// Turns over, and shows the next quest on its other side.
    void Switch(std::function<void()> showNext);
    /// Its neighbours close up.
    void Hide(std::function<void()> onGone = {});

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowNew(const MergeController& game, const QuestsManager::Quest& quest);
    void ShowTargets(const MergeController& game, const QuestsManager::Quest& quest) const;
    Engine::SceneObject& RootOf(CurrencyType reward) const;
    Base::Vector3 LetGo(Engine::SceneObject& reward);

    std::string chainId, next;
    TargetStageList stage;
    Base::Connections clicks;
    bool isReady = false, isComplete = false;
    std::map<QuestItemType, Base::Color> colors; // of its panel; the others are white
    Engine::Ref<Engine::SceneObject> targetsRoot, readyMark;
    Engine::Ref<TargetItem> targetTemplate;
    Engine::Ref<Engine::Text> energy, cameras;
    Engine::Ref<Engine::Image> back;
    Engine::Ref<ItemPicture> present;                                // an item that comes with it
    Engine::Ref<Engine::Button> completeButton, cheatCompleteButton; // the second one is there for developers
    Engine::Ref<Engine::Animator> animator, buttonAnimator;
};

/// All quests side by side.
class QuestPanel final : public Engine::Component {
public:
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    void Show(MergeController& game);
    /// Before the first quest, and after the last one.
    void SetMargin(float margin);
    void ResetScrollPosition();
    /// The quest stays until Release(). None when nobody shows it.
    Engine::Ref<QuestItem> Complete(const QuestsManager::Completion& completion, float delay);
    /// The next quest takes its place, if there is one.
    void Release(QuestItem& completed);
    /// The button for it; null when nobody shows it.
    const Engine::SceneObject* ButtonToComplete(const std::string& chainId) const;

    void Describe(Base::Fields& f) override;

private:
    void Refresh();
    QuestItem& Add(const QuestsManager::Quest& quest);
    /// Ordinary ones take the first place that is free. Behind them each kind that is made up has one of its own.
    int FindSlot(QuestItemType kind) const;
    /// When there are more or fewer quests than the last time.
    void ScrollTo(const std::string& chainId);
    /// A quest that has been handed in still stands there.
    bool IsPaying() const;

    Engine::Ref<MergeController> game;
    Base::Connections news;
    std::vector<Engine::Ref<QuestItem>> items;
    int scrolledFor = 0; // so many quests
    bool isNew = true;   // the first quests stand there at once
    /// So many quests let the player pull at them, and come into sight by themselves when they are ready.
    int minElementsForScroll = 4, minElementsForReadyQuestsScroll = 3;
    Dodi::TweenConfig scrollAnimation{0.4f, "OutQuad"};
    Engine::Ref<Engine::SceneObject> content;
    Engine::Ref<QuestItem> questTemplate;
};

} // namespace MergeGame
