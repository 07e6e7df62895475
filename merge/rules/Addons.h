#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Ability of an item, with its state. It exists as long as the item stays at its stage.
class Addon {
public:
    Addon(ObjectLogic& parent, const AddonConfig&) : ParentObject(parent) {}
    virtual ~Addon() = default;
    Addon(const Addon&) = delete;

    ObjectLogic& ParentObject;

    virtual void Save(ObjectData& data) const = 0;
    virtual void OnClick() {}
    virtual void Tick() {}
    /// Called when a blocker covers the item, and when the blocker is removed.
    virtual void Freeze() {}
    virtual void Unfreeze() {}

protected:
    BoardLogic& Board() const { return ParentObject.Board; }
    /// One of these is called once at the beginning: Started() for a new addon, Restored() for one with saved state.
    virtual void Started() {}
    virtual void Restored() {}
};

/// Adds to an addon class its config, and the record that is saved.
template <class Base, class ConfigOf, class DataOf>
class AddonWith : public Base {
public:
    using Config = ConfigOf;
    using Data = DataOf;

    AddonWith(ObjectLogic& parent, const Config& config) : Base(parent, config), config(config) {}

    void Save(ObjectData& saved) const override { saved.ListOf<Data>().push_back(data); }

    /// Called once after the construction. Restores the state if `saved` contains one.
    void Begin(const ObjectData& saved) {
        const Data* const old = saved.Find<Data>();
        if (old) data = *old;
        if (old)
            this->Restored();
        else
            this->Started();
    }

protected:
    const Config& config;
    Data data;
};

// --- merging

class MergeAddon : public Addon {
public:
    using Addon::Addon;

    /// If several addons of an item allow a merge, the one with the highest priority is used.
    virtual int Priority() const { return 0; }
    virtual bool CanMergeIn(const ObjectLogic& source) const = 0;
    virtual bool CanMergeOut(const ObjectLogic& destination) const;
    /// True if the type and stage of an item fit this addon, whatever the state of the board.
    virtual bool Accepts(const KnownObjectInfo& item) const = 0;
    /// Both are called for a merge: first OnMergeAsDestination() of the item in the target cell, then OnMergeAsSource()
    /// of the item that was dropped there.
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

/// Makes the item a piggy: it wants certain other items, and becomes its next stage when it has got all of them. A
/// piggy can be dropped on such an item, too.
class MultiMergeAddon final : public AddonWith<MergeAddon, MultiMergeAddonConfig, MultiMergeAddonData> {
public:
    /// Kind of item that the piggy wants, with the number that it has got so far.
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
    /// Returns the targets that are shown to the player: the first two.
    std::vector<MergeTargetStatus> ShownTargets() const;
    /// True if the piggy still wants such an item.
    bool Accepts(const KnownObjectInfo& item) const override;
    bool Wants(const ObjectLogic& item) const { return Accepts({item.Type, item.Stage()}); }
    /// Returns which fraction of all wanted items the piggy has got, from 0 to 1.
    float GetTargetsPercents() const;
    bool IsFull() const { return std::ranges::all_of(MergeTargetsStatus(), &MergeTargetStatus::IsFull); }

private:
    void RegisterMerge(const ObjectLogic& item);
    /// Turns a full piggy into its next stage. Returns false if it isn't full, or has no next stage.
    bool TryComplete();
};

/// Lets the item be fed to piggies.
class MultiMergeTargetAddon final
    : public AddonWith<MergeAddon, MultiMergeTargetAddonConfig, MultiMergeTargetAddonData> {
public:
    using AddonWith::AddonWith;
    int Priority() const override { return 10; }
    bool CanMergeIn(const ObjectLogic& source) const override;
    bool Accepts(const KnownObjectInfo& item) const override;
    void OnMergeAsDestination(ObjectLogic&) override {} // MultiMergeAddon does everything
    void OnMergeAsSource(CellLogic& target) override;
};

/// Lets the item appear in a bubble, which bursts with the item unless the player opens it for coins.
class BubbleAddon final : public AddonWith<Addon, BubbleAddonConfig, BubbleAddonData> {
public:
    using AddonWith::AddonWith;

    bool IsBubbled() const { return data.IsBubbled; }
    Base::DateTime BubbleFinishTime() const { return data.BubbleFinishTime; }
    void SetBubbled();

    int GetBubblePoppingPrice() const { return price.value_or(config.unlockPrice); }
    void SetBubblePoppingPrice(int value) { price = value; }
    /// Opens the bubble for coins. Returns false if there is no bubble, or not enough coins.
    bool PopBubble();
    void Tick() override;

private:
    void Started() override { data.BubbleFinishTime = Board().Now(); }

    std::optional<int> price; // set by a tutorial
};

} // namespace MergeGame
