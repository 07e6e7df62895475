#pragma once

#include "base/OrderedMap.h"
#include "match3/rules/boosters/BoosterTypes.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// Boosters during a level: the player selects a booster, and then the cells on which it works.
namespace Puzzle::Match3 {

class ILockToken;
class ISelectionBoardComponent;

/// A kind of booster, or none.
struct BoosterChoice {
    std::optional<InGameBoosterType> Type;

    bool HasSelected() const { return Type.has_value(); }
    void Serialize(OrderedSerializer::IOrderedSerializer& s);

    friend bool operator==(const BoosterChoice&, const BoosterChoice&) = default;
};

template <class Self>
class BoosterChoiceEvent : public OrderedSerializer::DataClass<Self, OrderedSerializer::IDataStruct>,
                           public BoosterChoice {
public:
    BoosterChoiceEvent() = default;
    explicit BoosterChoiceEvent(BoosterChoice choice) : BoosterChoice(choice) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { BoosterChoice::Serialize(s); }
};

/// Event: the player can now use this booster. With no type, they can't use any.
class BoosterSelectedEvent : public BoosterChoiceEvent<BoosterSelectedEvent> {
public:
    static constexpr std::string_view Guid = "A168B128-61A2-4DF4-9CB6-7A036570C5F0";
    using BoosterChoiceEvent::BoosterChoiceEvent;
};

/// Event: the next use of that booster is free.
class BoosterInfinitySelectedEvent : public BoosterChoiceEvent<BoosterInfinitySelectedEvent> {
public:
    static constexpr std::string_view Guid = "C0638ECE-35CB-4EA0-A3B9-26E765D9B5C2";
    using BoosterChoiceEvent::BoosterChoiceEvent;
};

/// Event: a booster is finished. It is paid for if it was successful, and not free (`IsInfinity`).
class BoosterApplyEvent : public OrderedSerializer::DataClass<BoosterApplyEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "B2A155F8-4468-43BF-9184-E5029B28F43C";
    InGameBoosterType GameBoosterType = InGameBoosterType::Single;
    bool IsSuccessful = false, IsInfinity = false;

    BoosterApplyEvent() = default;
    BoosterApplyEvent(InGameBoosterType type, bool isSuccessful, bool isInfinity)
        : GameBoosterType(type), IsSuccessful(isSuccessful), IsInfinity(isInfinity) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(GameBoosterType, IsSuccessful, IsInfinity);
    }
};

class InGameBoostersBoardComponentData : public BoardComponentData<InGameBoostersBoardComponentData> {
public:
    static constexpr std::string_view Name = "InGameBoosters", Guid = "14AFFA17-0683-46FE-8DA1-090FC7532D16";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Keeps the selected booster, and activates it with the cells that the player taps or swipes. While a booster is
/// selected, ordinary moves are blocked. How many boosters the player owns is not checked here.
class IInGameBoostersBoardComponent : public BoardComponent<InGameBoostersBoardComponentData> {
public:
    mutable Base::Signal<CellPosition> CellSelectionChanged; // CellPosition::Invalid = none
    mutable Base::Signal<BoosterChoice> BoosterActivated;    // no type if it is finished already
    mutable Base::Signal<BoosterChoice> BoosterSelected;
    mutable Base::Signal<bool> InteractableChanged;

    using BoardComponent::BoardComponent;

    /// Selects a booster, or none, which allows ordinary moves again. While a booster is at work, it stays selected.
    void SelectBooster(BoosterChoice booster);
    BoosterChoice SelectedBooster() const { return current; }
    /// True from the moment the player has used the booster until it is finished.
    bool IsAtWork() const { return isAtWork; }

    /// Called by a booster when it is finished. Ordinary moves stay blocked until the screen, in answer to
    /// BoosterApplyEvent, selects no booster.
    void FinishBoosterProcess();

    /// Makes the next use of that booster free.
    void SetInfinityBooster(BoosterChoice booster);
    BoosterChoice InfinityBooster() const { return infinityBooster; }

    /// Protects a cell from boosters: while the lock holds, a tap on the cell deselects the booster instead.
    void AddLockCellPosition(CellPosition position, std::shared_ptr<const ILock> lock);
    void RemoveLockCellPosition(CellPosition position, const ILock& lock);

    // For tutorials

    /// Hides the caption of that booster until the next booster is used.
    void SetDisabledBoosterView(InGameBoosterType booster) { boosterDisabledView.Type = booster; }
    BoosterChoice BoosterDisabledView() const { return boosterDisabledView; }

    /// Keeps the selected booster selected, whatever the player taps, until EnableResetBooster().
    void DisableResetBooster() { isDisableResetBooster = true; }
    void EnableResetBooster() { isDisableResetBooster = false; }
    bool IsDisableResetBooster() const { return isDisableResetBooster; }

    /// Sets whether the player can use the buttons of the boosters.
    void SetInteractable(bool value);
    bool IsInteractable() const { return isInteractable; }

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    void OnBeforeTap(CellPosition position);
    void OnBeforeSwap(CellPosition from, CellPosition to);
    void TapToMove(CellPosition position);
    void TryMove(CellPosition from, CellPosition to);
    template <class T>
    T* FindBooster() const;
    template <class Activate>
    void RunBooster(Activate&& activate);
    void ResetBoosters();

    ISelectionBoardComponent* selection = nullptr;
    ILockToken* stabilityLock = nullptr;
    Base::OrderedMap<CellPosition, LockStack> lockedCells;
    BoosterChoice current, infinityBooster, boosterDisabledView;
    CellPosition firstCell = CellPosition::Invalid; // first of two cells for the glove
    bool isAtWork = false, isDisableResetBooster = false, isInteractable = true;
};

class InGameBoostersBoardComponentFeature
    : public BoardComponentFeature<InGameBoostersBoardComponentFeature, IInGameBoostersBoardComponent> {
public:
    static constexpr std::string_view Guid = "4CF55907-EFB0-439E-A074-44F037A19290";
};

/// Base of the board components that each carry out one kind of booster.
class IBooster : public IBoardComponent {
public:
    using IBoardComponent::IBoardComponent;

    virtual InGameBoosterType BoosterType() const = 0;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

    /// Calls `action` in the first tick after the delay.
    void After(DeltaTime delay, std::function<void()> action);

    /// Ends the booster, and fires a BoosterApplyEvent. If it was not successful, the player doesn't pay.
    void Finish(bool isSuccessful);

    IInGameBoostersBoardComponent* boosters = nullptr;

private:
    struct DelayedAction {
        Time Due;
        std::function<void()> Action;
    };
    std::vector<DelayedAction> delayedActions;
};

/// Base of boosters that the player aims by tapping one cell. They may hit other cells, too.
class ITargetedBooster : public IBooster {
public:
    using IBooster::IBooster;
    virtual void ActivateBooster(CellPosition cell) = 0;
};

template <class TData>
class Booster : public EntityOf<IBooster, TData> {
public:
    using EntityOf<IBooster, TData>::EntityOf;
};

/// Selects a booster, or none. Ignored while the input is locked, unless it is none.
class SelectBoosterCommand : public Command<SelectBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "SelectBoosterCommand",
                                      Guid = "F0C62F2E-F788-4A4F-84C9-70C9D5DD681B",
                                      FeatureGuid = "4E1C6D12-4310-4F3E-87D3-4647E8EB8DD7";
    BoosterChoice SelectedType;

    explicit SelectBoosterCommand(BoosterChoice booster = {}) : SelectedType(booster) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { SelectedType.Serialize(s); }
    void Execute(Game& game) const;
};

/// Sent when the player has touched a control outside of the board. Deselects the booster.
class UIClickCommand : public Command<UIClickCommand> {
public:
    static constexpr std::string_view FeatureName = "UIClick", Guid = "F70346F7-A48C-49C1-BD2A-286485D4A348",
                                      FeatureGuid = "6CB8FE1E-48CA-4711-95FB-519B3644AF28";
    std::string ControlId; // for recordings

    explicit UIClickCommand(std::string controlId = {}) : ControlId(std::move(controlId)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(ControlId); }
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
