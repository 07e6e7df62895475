#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// Something that the player can buy for an item with coins. Depends on the present state of the item, so don't store
/// it.
struct ItemOffer {
    enum class Kind : std::uint8_t { Web, Bubble, Recharge };
    Kind kind;
    int price;
    std::function<bool()> buy;         // returns false if there are not enough coins
    std::optional<Base::DateTime> end; // of the bubble or the recharge

    static std::optional<ItemOffer> For(const ObjectLogic* item);
    /// Returns the offer for ItemBubble, which can also be the removal of a web. BottomPanel never offers that.
    static std::optional<ItemOffer> BesideItem(const ObjectLogic* item);
    /// Returns the key of the button's text.
    const char* Term() const;
};

/// Panel below the board with the selected item and its buttons. Hidden until the player selects an item for the first
/// time, or a tutorial shows the panel.
class BottomPanel final : public Engine::Component {
public:
    void Show(MergeController& game);
    void Appear();
    void SetButtonsEnabling(const BottomPanelButtonsEnableInfo& info);

    Base::Signal<> BankRequested;
    Base::Signal<KnownObjectInfo> InfoRequested;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override { ShowTimeAndPrice(); }

private:
    /// Returns the item that the player drags or has selected, or null.
    const ObjectLogic* ShownItem() const;
    void Refresh();
    void ShowTargets(const ObjectLogic* item);
    /// Updates the remaining time, and the price that gets lower with it.
    void ShowTimeAndPrice();
    bool IsPlaying() const { return game && game->GameStarted(); }

    Engine::Ref<MergeController> game;
    BottomPanelButtonsEnableInfo enabled = BottomPanelButtonsEnableInfo::GetTrue();
    Base::Connections gameConnections, clicks;
    int shownItem = -1;      // RuntimeId; -1: none
    KnownObjectInfo deleted; // can be brought back
    Engine::Ref<Engine::Text> itemName, description, timer, buyText, price;
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::Button> buyButton, deleteButton, restoreButton, infoButton;
    Engine::Ref<Engine::SceneObject> targetsRoot; // what a piggy wants
    Engine::Ref<TargetItem> targetTemplate;
};

/// Bubble beside an item with its ItemOffer. Only shown while a tutorial explains it.
class ItemBubble final : public Engine::Component {
public:
    Base::Signal<> BankRequested;

    /// Shows the offer of an item; null hides the bubble. `position` is in the world of the window.
    void Follow(MergeController& game, const ObjectLogic* item, Base::Vector3 position);
    void Hide();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Returns null if the item or the game doesn't exist any more.
    const ObjectLogic* FindShownItem() const;
    /// Fits the width to the text of the button, keeps the bubble inside the window, and lets the pointer point at the
    /// item.
    void FitIntoWindow();

    Engine::Ref<MergeController> game;
    int shownItem = -1;         // RuntimeId; -1: none
    Base::Vector3 restPosition; // of the body
    Engine::Ref<Engine::SceneObject> body, pointer;
    Engine::Ref<Engine::Text> header, skipText, price, timer;
    Engine::Ref<Engine::Button> buyButton;
};

/// Speech bubble with the items that a piggy still wants.
class PiggyBubble final : public Engine::Component {
public:
    void Show(const ObjectLogic& piggy, PiggySpeech speech);

    void Describe(Base::Fields& f) override;

private:
    PiggySpeech shownSpeech;
    Engine::Tween speechTween;
    Engine::Ref<Engine::Image> firstWish, secondWish;
};

/// Speech bubbles of all piggies, over all other items.
class PiggyBubbles final : public Engine::Component {
public:
    void Follow(const MergeController& game);
    void Hide();

    void Describe(Base::Fields& f) override { FIELDS(f, bubbleTemplate); }

private:
    std::map<int, Engine::Ref<PiggyBubble>> bubbles; // by the RuntimeId of the piggy
    Engine::Ref<PiggyBubble> bubbleTemplate;
};

} // namespace MergeGame
