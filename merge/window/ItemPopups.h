#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// Stage of a chain, or item that a generator creates, in a window about items. It can be bought while the shop sells
/// it.
class ChainItem final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;

    struct State {
        int number = 0; // 0: none
        bool isKnown = true, isCurrent = false, isLast = true;
        int price = -1; // negative: not for sale
    };
    void Show(const MainConfig& config, const KnownObjectInfo& item, const State& state);
    void Activate();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> active, inactive; // for the current stage; for all others, can be null
    Engine::Ref<Engine::SceneObject> unknown;
    Engine::Ref<Engine::SceneObject> activeTail, inactiveTail; // lines to the next stage
    Base::Color activeNumberColor = Base::Color::White, inactiveNumberColor = Base::Color::White;
    Engine::Ref<Engine::Text> numberText, price;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<Engine::SceneObject> animatedItem; // copy of the item for the animation of a purchase
    Engine::Ref<Engine::Image> animatedItemImage;
    Engine::Ref<Engine::Animator> animator;
};

/// Source of an item, in a window about items: a generator, or the shop.
class ItemSource final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    ItemPicture& Picture() const { return *icon; }
    void SetClickable(bool canBeClicked);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> info;
    Engine::Ref<Engine::Button> button;
};

/// Base class of windows about items, in which these can be bought.
class ItemPopup : public MergePopup {
public:
    /// Raised when the player has too few coins for an item.
    Base::Signal<> BankRequested;

    void Show(MergeController& newGame, const KnownObjectInfo& newItem);
    void Describe(Base::Fields& f) override;

protected:
    virtual void Fill() = 0;

    struct Entry {
        ObjectType type;
        int stage;
        ChainItem::State state;
    };
    void AddItem(const Entry& entry);
    /// Returns the bundle that sells an item. Null until the tutorial of the shop is completed.
    const SmallBankBundle* FindOnSale(const KnownObjectInfo& info) const;
    /// Adds a source and returns its picture. Without `onPressed`, the source can't be pressed.
    ItemPicture& AddSource(const ItemSource& sourceTemplate, std::function<void()> onPressed = {});
    const MainConfig& Config() const { return game->Board().Config; }
    const ObjectStage& Stage() const { return Config().Find(item.type)->Stages.at(std::size_t(item.stage)); }

    KnownObjectInfo item;
    Engine::Ref<Engine::Text> headerText;
    Engine::Ref<Engine::SceneObject> itemsRoot, sourcesRoot;
    Engine::Ref<ChainItem> chainItem; // templates
    Engine::Ref<ItemSource> itemSource;

private:
    void Refill();
    Base::Signal<const KnownObjectInfo&> bought; // to update all entries with this item
    Base::Connections clicks;
};

/// Window with all stages of an item's chain, and their sources (frame "MergeChainPopup").
class ChainsPopup final : public ItemPopup {
public:
    Base::Signal<const KnownObjectInfo&> GeneratorRequested;
    Base::Signal<> ShopRequested;

    void Describe(Base::Fields& f) override;

private:
    void Fill() override;
    std::vector<KnownObjectInfo> FindGenerators() const;
    void FitRows() const;

    Engine::Ref<Engine::SceneObject> dropsFrom; // label above the sources
    std::shared_ptr<Engine::Sprite> shopPicture;
    Engine::Ref<ItemSource> shopSource; // template for the shop; null: that of all sources
};

/// Window with the items that a generator creates (frame "MergeGeneratorsPopup").
class GeneratorsPopup final : public ItemPopup {
public:
    void Describe(Base::Fields& f) override;

private:
    void Fill() override;

    Base::Vector3 scaleForMultipleRows{0.8f, 0.8f, 0.8f};
    std::uint32_t itemsInOneRow = 4;
};

} // namespace MergeGame
