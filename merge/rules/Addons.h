#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Something that an item can do, with what it remembers of it. It lasts for as long as the item stays at its stage.
class Addon {
public:
    Addon(ObjectLogic& parent, const AddonConfig&) : ParentObject(parent) {}
    virtual ~Addon() = default;
    Addon(const Addon&) = delete;

    ObjectLogic& ParentObject;

    virtual void Save(ObjectData& data) const = 0;
    virtual void OnClick() {}
    virtual void Tick() {}
    /// The item has come under a blocker, and out from under it.
    virtual void Freeze() {}
    virtual void Unfreeze() {}

protected:
    BoardLogic& Board() const { return ParentObject.Board; }
    /// One of them once, when the addon begins: it is new, or has what was saved of it.
    virtual void Started() {}
    virtual void Restored() {}
};

/// Adds to an addon its config and the record that saves hold of it.
template <class Base, class ConfigOf, class DataOf>
class AddonWith : public Base {
public:
    using Config = ConfigOf;
    using Data = DataOf;

    AddonWith(ObjectLogic& parent, const Config& config) : Base(parent, config), config(config) {}

    void Save(ObjectData& saved) const override { saved.Of<Data>().push_back(data); }

    /// What is new begins its life, what was saved goes on with it.
    void Begin(const ObjectData& saved) {
        const Data* const old = saved.Find<Data>();
        if (old) data = *old;
        old ? this->Restored() : this->Started();
    }

protected:
    const Config& config;
    Data data;
};

// --- merging

class MergeAddon : public Addon {
public:
    using Addon::Addon;

    /// The highest one is asked first.
    virtual int Priority() const { return 0; }
    virtual bool CanMergeIn(const ObjectLogic& source) const = 0;
    virtual bool CanMergeOut(const ObjectLogic& destination) const;
    /// Whether such an item is of the right kind.
    virtual bool Accepts(const KnownObjectInfo& item) const = 0;
    /// First the item that is dropped on does its part, then the one that was dropped.
    virtual void OnMergeAsDestination(ObjectLogic& source) = 0;
    virtual void OnMergeAsSource(CellLogic& target) = 0;
};

class DefaultMergeAddon final : public AddonWith<MergeAddon, DefaultMergeAddonConfig, DefaultMergeAddonData> {
public:
    using AddonWith::AddonWith;
    bool CanMergeIn(const ObjectLogic& source) const override;
    bool Accepts(const KnownObjectInfo& item) const override;
    void OnMergeAsDestination(ObjectLogic& source) override;
    void OnMergeAsSource(CellLogic& target) override;

private:
    void CreateBubbleIfPossible(const CellLogic& near, int stage);
};

class MultiMergeAddon final : public AddonWith<MergeAddon, MultiMergeAddonConfig, MultiMergeAddonData> {
public:
    /// One of the items that the piggy wants.
    struct MergeTargetStatus {
        ObjectType Type;
        int Stage, MergedCount, TargetCount;
        bool IsFull() const { return MergedCount >= TargetCount; }
    };

    using AddonWith::AddonWith;
    int Priority() const override { return 10; }
    bool CanMergeIn(const ObjectLogic& source) const override;
    bool CanMergeOut(const ObjectLogic& destination) const override;
    void OnMergeAsDestination(ObjectLogic& source) override;
    void OnMergeAsSource(CellLogic& target) override;

    std::vector<MergeTargetStatus> MergeTargetsStatus() const;
    /// Those that the player is told of: the first two.
    std::vector<MergeTargetStatus> ToldTargets() const;
    /// It has not had enough of them yet.
    bool Accepts(const KnownObjectInfo& item) const override;
    bool Wants(const ObjectLogic& item) const { return Accepts({item.Type, item.Stage()}); }
    /// From 0 to 1.
    float GetTargetsPercents() const;
    bool IsFull() const { return std::ranges::all_of(MergeTargetsStatus(), &MergeTargetStatus::IsFull); }

private:
    void RegisterMerge(const ObjectLogic& item);
    /// False while it is hungry, and when there is no next stage.
    bool TryComplete();
};

class MultiMergeTargetAddon final
    : public AddonWith<MergeAddon, MultiMergeTargetAddonConfig, MultiMergeTargetAddonData> {
public:
    using AddonWith::AddonWith;
    int Priority() const override { return 10; }
    bool CanMergeIn(const ObjectLogic& source) const override;
    bool Accepts(const KnownObjectInfo& item) const override;
    void OnMergeAsDestination(ObjectLogic&) override {} // the piggy does it all
    void OnMergeAsSource(CellLogic& target) override;
};

class BubbleAddon final : public AddonWith<Addon, BubbleAddonConfig, BubbleAddonData> {
public:
    using AddonWith::AddonWith;

    bool IsBubbled() const { return data.IsBubbled; }
    Base::DateTime BubbleFinishTime() const { return data.BubbleFinishTime; }
    void SetBubbled();

    int GetBubblePoppingPrice() const { return price.value_or(config.unlockPrice); }
    void SetBubblePoppingPrice(int value) { price = value; }
    /// False when there are not enough coins.
    bool PopBubble();
    void Tick() override;

private:
    void Started() override { data.BubbleFinishTime = Board().Now(); }

    std::optional<int> price; // a tutorial's
};

} // namespace MergeGame
