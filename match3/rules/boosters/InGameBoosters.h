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

/// What the player uses on the board instead of a move: he chooses a booster, and then the cells that it is for.
namespace Puzzle::Match3 {

class ILockToken;
class ISelectionBoardComponent;

/// A booster, or none.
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

/// The player may now use that booster, or none any more.
class BoosterSelectedEvent : public BoosterChoiceEvent<BoosterSelectedEvent> {
public:
    static constexpr std::string_view Guid = "A168B128-61A2-4DF4-9CB6-7A036570C5F0";
    using BoosterChoiceEvent::BoosterChoiceEvent;
};

/// The next use of that booster is free.
class BoosterInfinitySelectedEvent : public BoosterChoiceEvent<BoosterInfinitySelectedEvent> {
public:
    static constexpr std::string_view Guid = "C0638ECE-35CB-4EA0-A3B9-26E765D9B5C2";
    using BoosterChoiceEvent::BoosterChoiceEvent;
};

/// A booster has done its work, or could not. The player pays for it unless it was free.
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

/// Knows which booster is selected, and hands it the cells that the player taps or swipes. Meanwhile there are no
/// ordinary moves. It knows nothing of how many boosters the player has.
class IInGameBoostersBoardComponent : public BoardComponent<InGameBoostersBoardComponentData> {
public:
    mutable Base::Signal<CellPosition> CellSelectionChanged; // `Invalid`: none
    mutable Base::Signal<BoosterChoice> BoosterActivated;    // none when it is over already
    mutable Base::Signal<BoosterChoice> BoosterSelected;
    mutable Base::Signal<bool> InteractableChanged;

    using BoardComponent::BoardComponent;

    /// None gives the board back to ordinary moves. A booster at work stays selected.
    void SelectBooster(BoosterChoice booster);
    BoosterChoice SelectedBooster() const { return current; }

    /// For the booster at work. Ordinary moves come back only when the screen, which has been told, selects none.
    void FinishBoosterProcess();

    /// Makes the next use of that booster free.
    void SetInfinityBooster(BoosterChoice booster);
    BoosterChoice InfinityBooster() const { return infinityBooster; }

    /// Elements protect their cells from boosters that take one tap.
    void AddLockCellPosition(CellPosition position, std::shared_ptr<const ILock> lock);
    void RemoveLockCellPosition(CellPosition position, const ILock& lock);

    // For tutorials

    /// That booster is not shown over the board until it has been used.
    void SetDisabledBoosterView(InGameBoosterType booster) { boosterDisabledView.Type = booster; }
    BoosterChoice BoosterDisabledView() const { return boosterDisabledView; }

    /// The selected booster stays selected, whatever the player taps.
    void DisableResetBooster() { isDisableResetBooster = true; }
    void EnableResetBooster() { isDisableResetBooster = false; }
    bool IsDisableResetBooster() const { return isDisableResetBooster; }

    /// Whether the player may touch the buttons of boosters.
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
    void Use(Activate&& activate);
    void ResetBoosters();

    ISelectionBoardComponent* selection = nullptr;
    ILockToken* stabilityLock = nullptr;
    Base::OrderedMap<CellPosition, LockStack> lockedCells;
    BoosterChoice current, infinityBooster, boosterDisabledView;
    CellPosition firstCell = CellPosition::Invalid; // of the two that change places
    bool isAtWork = false, isDisableResetBooster = false, isInteractable = true;
};

class InGameBoostersBoardComponentFeature
    : public BoardComponentFeature<InGameBoostersBoardComponentFeature, IInGameBoostersBoardComponent> {
public:
    static constexpr std::string_view Guid = "4CF55907-EFB0-439E-A074-44F037A19290";
};

/// What does the work of one kind of booster.
class IBooster : public IBoardComponent {
public:
    using IBoardComponent::IBoardComponent;

    virtual InGameBoosterType BoosterType() const = 0;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

    /// In the first tick that is later than that.
    void After(DeltaTime delay, std::function<void()> action);

    /// Its work is done, or could not be.
    void Finish(bool isSuccessful);

    IInGameBoostersBoardComponent* boosters = nullptr;

private:
    struct Plan {
        Time Due;
        std::function<void()> Action;
    };
    std::vector<Plan> plans;
};

/// For the cell that the player taps.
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

/// The player selects a booster, or none any more.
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

/// The player has touched something beside the board: he does not want the selected booster any more.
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
