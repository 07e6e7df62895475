#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// A quest: what is wanted, what it brings, and the button that hands it in.
class QuestItem final : public Engine::Component {
public:
    Base::Signal<const std::string&> CompleteRequested; // with the chain
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    const std::string& ChainID() const { return chainId; }
    void Show(const MergeController& game, const QuestsManager::Quest& quest);
    bool Wants(const ObjectLogic& item) const;
    /// It is done, and stays until its items have come.
    void SetDone();
    Base::Vector3 ButtonPlace() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    std::string chainId;
    TargetStageList stage;
    Base::Connections clicks;
    bool isReady = false;
    Engine::Ref<Engine::SceneObject> targetsRoot, readyMark;
    Engine::Ref<TargetItem> targetTemplate;
    Engine::Ref<Engine::Text> energy, cameras;
    Engine::Ref<Engine::Image> present; // an item that comes with it
    Engine::Ref<Engine::Button> completeButton;
};

/// All quests side by side.
class QuestPanel final : public Engine::Component {
public:
    Base::Signal<const KnownObjectInfo&> TargetPressed;

    void Show(MergeController& game);
    void ResetScrollPosition();
    /// Lets a quest that is done stay for a moment.
    void Keep(const std::string& chainId, float seconds);
    /// Of the chain; the panel's own when nobody shows it.
    Base::Vector3 PlaceOf(const std::string& chainId) const;
    /// Of the button for it; none when nobody shows it.
    std::optional<Base::Vector3> PlaceToComplete(const std::string& chainId) const;
    /// Where an item goes that is handed in.
    Base::Vector3 PlaceFor(const ObjectLogic& item) const;

    void Describe(Base::Fields& f) override;

private:
    void Refresh();
    void ScrollTo(const std::string& chainId);

    Engine::Ref<MergeController> game;
    Base::Connections news;
    std::vector<Engine::Ref<QuestItem>> items;
    Engine::Tween keeping;
    Engine::Ref<Engine::SceneObject> content;
    Engine::Ref<QuestItem> questTemplate;
};

} // namespace MergeGame
