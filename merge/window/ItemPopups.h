#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// A stage of a chain, or something that a generator gives. It can be bought while the shop has it.
class ChainItem final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;

    struct Look {
        int number = 0; // 0 shows none
        bool isKnown = true, isCurrent = false, isLast = true;
        int price = -1; // below 0 it is not for sale
    };
    void Show(const MainConfig& config, const KnownObjectInfo& item, const Look& look);
    void Activate();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> active, inactive; // the present stage, and all others; may be none
    Engine::Ref<Engine::SceneObject> unknown;
    Engine::Ref<Engine::SceneObject> activeTail, inactiveTail; // to the next stage, from this one or from another
    Base::Color activeNumberColor = Base::Color::White, inactiveNumberColor = Base::Color::White;
    Engine::Ref<Engine::Text> numberText, price;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<Engine::SceneObject> animatedItem; // the item once more, over all of it, when it was bought
    Engine::Ref<Engine::Image> animatedItemImage;
    Engine::Ref<Engine::Animator> animator;
};

/// Where items come from: a generator, or the shop.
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

/// What the windows about items have in common: the things that they show can be bought.
class ItemPopup : public MergePopup {
public:
    /// Something was to be bought, and there were not enough coins.
    Base::Signal<> BankRequested;

    void Show(MergeController& newGame, const KnownObjectInfo& newItem);
    void Describe(Base::Fields& f) override;

protected:
    virtual void Fill() = 0;

    struct Entry {
        ObjectType type;
        int stage;
        ChainItem::Look look;
    };
    void AddItem(const Entry& entry);
    /// None as long as the player is still to learn of the shop.
    const SmallBankBundle* FindOnSale(const KnownObjectInfo& one) const;
    /// Answers where its picture belongs. Without `pressed` it can only be looked at.
    ItemPicture& AddSource(const ItemSource& sample, std::function<void()> pressed = {});
    const MainConfig& Config() const { return game->Board().Config; }
    const ObjectStage& Stage() const { return Config().Find(item.type)->Stages.at(std::size_t(item.stage)); }

    KnownObjectInfo item;
    Engine::Ref<Engine::Text> headerText;
    Engine::Ref<Engine::SceneObject> itemsRoot, sourcesRoot;
    Engine::Ref<ChainItem> chainItem; // templates
    Engine::Ref<ItemSource> itemSource;

private:
    void Refill();
    Base::Signal<const KnownObjectInfo&> bought; // another entry may be the same thing
    Base::Connections clicks;
};

/// All stages of an item's chain, and where they come from: the frame "MergeChainPopup".
class ChainsPopup final : public ItemPopup {
public:
    Base::Signal<const KnownObjectInfo&> GeneratorRequested;
    Base::Signal<> ShopRequested;

    void Describe(Base::Fields& f) override;

private:
    void Fill() override;
    std::vector<KnownObjectInfo> FindGenerators() const;
    void FitRows() const;

    Engine::Ref<Engine::SceneObject> dropsFrom; // says that they come from there
    std::shared_ptr<Engine::Sprite> shopPicture;
    Engine::Ref<ItemSource> shopSource; // a template of its own; else as all others
};

/// What a generator gives: the frame "MergeGeneratorsPopup".
class GeneratorsPopup final : public ItemPopup {
public:
    void Describe(Base::Fields& f) override;

private:
    void Fill() override;

    Base::Vector3 scaleForMultipleRows{0.8f, 0.8f, 0.8f};
    std::uint32_t itemsInOneRow = 4;
};

} // namespace MergeGame
