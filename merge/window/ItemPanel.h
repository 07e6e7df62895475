#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// Something that coins do for an item: good only at the moment.
struct ItemOffer {
    enum class Kind : std::uint8_t { Web, Bubble, Recharge };
    Kind kind;
    int price;
    std::function<bool()> buy;         // false when there are not enough coins
    std::optional<Base::DateTime> end; // of the bubble or the rest

    static std::optional<ItemOffer> For(const ObjectLogic* item);
    /// For the bubble of a lesson, which can also sell the way out of a web. The panel never does.
    static std::optional<ItemOffer> BesideItem(const ObjectLogic* item);
    const char* Term() const;
};

/// Tells of the selected item, and what can be done with it. It is not there before the player has selected one.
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
    /// What the player holds, or has selected.
    const ObjectLogic* ShownItem() const;
    void Refresh();
    void ShowTargets(const ObjectLogic* item);
    /// The shorter the rest, the less it costs to end it.
    void ShowTimeAndPrice();
    bool IsPlaying() const { return game && game->GameStarted(); }

    Engine::Ref<MergeController> game;
    BottomPanelButtonsEnableInfo enabled = BottomPanelButtonsEnableInfo::GetTrue();
    Base::Connections news, clicks;
    int shownItem = -1;      // its id
    KnownObjectInfo deleted; // what can be brought back
    Engine::Ref<Engine::Text> itemName, description, timer, buyText, price;
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::Button> buyButton, deleteButton, restoreButton, infoButton;
    Engine::Ref<Engine::SceneObject> targetsRoot; // what a piggy wants
    Engine::Ref<TargetItem> targetTemplate;
};

/// What coins do for an item stands beside it while a tutorial speaks of that.
class ItemBubble final : public Engine::Component {
public:
    Base::Signal<> BankRequested;

    /// Null hides it. The place is in the world of the window.
    void Follow(MergeController& game, const ObjectLogic* item, Base::Vector3 place);
    void Hide();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Null once the item or the game has gone.
    const ObjectLogic* Shown() const;
    /// The body is as broad as its button's text needs and stays inside the window, and its pointer on the item.
    void Place();

    Engine::Ref<MergeController> game;
    int shown = -1;     // its id
    Base::Vector3 home; // of the body
    Engine::Ref<Engine::SceneObject> body, pointer;
    Engine::Ref<Engine::Text> header, skipText, price, timer;
    Engine::Ref<Engine::Button> buyButton;
};

/// What a piggy still wants.
class PiggyBubble final : public Engine::Component {
public:
    void Say(const ObjectLogic& piggy, PiggySpeech now);

    void Describe(Base::Fields& f) override;

private:
    PiggySpeech said;
    Engine::Tween saying;
    Engine::Ref<Engine::Image> firstWish, secondWish;
};

/// Those of all piggies that talk, each over its own and over whatever else lies there.
class PiggyBubbles final : public Engine::Component {
public:
    void Follow(const MergeController& game);
    void Hide();

    void Describe(Base::Fields& f) override { FIELDS(f, bubbleTemplate); }

private:
    std::map<int, Engine::Ref<PiggyBubble>> bubbles; // by the piggy's id
    Engine::Ref<PiggyBubble> bubbleTemplate;
};

} // namespace MergeGame
