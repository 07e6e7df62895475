#pragma once

#include "base/Find.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class IMatchBoardComponent;
class ISelectionBoardComponent;
class IStabilityBoardComponent;
class ITargetsManagerBoardComponent;
class ITopologyBoardComponent;

/// One gesture of the player, from the touch until its move is made or taken back.
class UserInteractionData {
public:
    enum class State : std::int32_t {
        NoSelection = 0,
        BeforeSelection = 1, // a tap waits for the next tick
        Selected = 2,        // a piece waits for a second tap
        BeforeSwap = 3,      // a swipe waits for the next tick
        Swapping = 4,
        Swapped = 5,
        SwapChecking = 6, // the pieces may answer
        Swapping_Reverting = 7,
        Swapping_Reverted = 8,
    };

    explicit UserInteractionData(ISelectionBoardComponent& selection) : selection(selection) {}

    CellPosition SwapIntentionFrom() const { return from; }
    CellPosition SwapIntentionTo() const { return to; }

    /// What stands there now, or null.
    ICellObject* SwapObject1() const;
    ICellObject* SwapObject2() const;
    ICellObject* TapObject1() const;
    ICellObject* TapObject2() const;

private:
    friend ISelectionBoardComponent;
    friend class SelectThenSwapComponent;

    Cell* Cell1() const;
    Cell* Cell2() const;

    ISelectionBoardComponent& selection;
    State state = State::NoSelection;
    CellPosition tapped = CellPosition::Invalid, from = CellPosition::Invalid, to = CellPosition::Invalid;
    Time selectedAt;

    std::shared_ptr<ReleasableLock> hold; // on the cells while the pieces move, then on the pieces during the check
    ICellObject *swapped1 = nullptr, *swapped2 = nullptr;
    int moves = 0;           // that still run
    bool isAnswered = false; // something in the two cells was hit
    Base::Connections hits;
};

/// The only cells that a guide lets the player use.
class SelectionFilter {
public:
    explicit SelectionFilter(std::vector<CellPosition> selectedCellPositions)
        : selectedCellPositions(std::move(selectedCellPositions)) {}

    bool CheckCellPosition(CellPosition position) const { return Base::Contains(selectedCellPositions, position); }

private:
    std::vector<CellPosition> selectedCellPositions;
};

class SelectionTypeABoardComponentData : public BoardComponentData<SelectionTypeABoardComponentData> {
public:
    static constexpr std::string_view Name = "Selection", Guid = "165FCC43-560A-4592-B7FF-2DF9BAE689D6";
};

struct SwapTimes {
    ValueRef<DeltaTime> SwapTime, FalseSwapTime; // there, and back when nothing has come of it
};

/// Turns the gestures of the player into moves. A swipe exchanges two pieces; if neither that nor what it sets off hits
/// anything in their cells, they go back and no move is spent. A tap sets off the pieces that answer to it.
class ISelectionBoardComponent : public BoardComponent<SelectionTypeABoardComponentData> {
public:
    static constexpr Match3::MoveCause MoveCause{"user"};

    /// Raised whether or not the player may act now: boosters take the gesture for themselves.
    mutable Base::Signal<CellPosition> BeforeTap;
    mutable Base::Signal<CellPosition /*from*/, CellPosition /*to*/> BeforeSwap;

    mutable Base::Signal<CellPosition> Tapped, DoubleTapped;
    mutable Base::Signal<const UserInteractionData&> Swap; // accepted or refused
    mutable Base::Signal<ObjectId> SwapFinished;           // one of the pieces has arrived
    mutable Base::Signal<CellPosition> SelectionChanged;   // `Invalid`: nothing is selected any more

    ISelectionBoardComponent(const Origin& origin, const SwapTimes& times) : BoardComponent(origin), times(times) {}

    void Tap(CellPosition position);
    virtual void Drag(CellPosition position);

    /// To a cell that is no neighbour it is a tap on that cell.
    void Swipe(CellPosition from, CellPosition to);

    bool CanTap(CellPosition position) const;
    bool CanSwap(CellPosition from, CellPosition to) const;

    /// Whether a tap there would set something off.
    bool IsAllowDoubleTap(CellPosition position) const;

    /// The topmost piece there that answers to taps, or that can be swapped, or null.
    ICellObject* GetTapObject(CellPosition position) const;
    ICellObject* GetSwapObject(CellPosition position) const;

    /// Null lets the player use all cells.
    void SetTapFilter(std::shared_ptr<const SelectionFilter> filter) { tapFilter = std::move(filter); }
    void SetSwapFilter(std::shared_ptr<const SelectionFilter> filter) { swapFilter = std::move(filter); }

    /// Switched off, it drops new gestures and lets those wait that have not begun to move anything, or with a reset
    /// drops them as well. A swap that runs is the player's move, whatever he touches meanwhile.
    void SetSelectionActivity(bool enabled, bool needResetSelection);
    bool SelectionActivity() const { return isActive; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    using Interaction = UserInteractionData;

    void OnInit() override;

    /// The second step of a tap.
    virtual void SetSelection(Interaction& interaction);

    /// Whether a swipe that began there means anything.
    virtual bool CanBegin(CellPosition from) const { return from != CellPosition::Invalid; }

    /// The pieces have changed places.
    virtual void OnSwapped(Interaction& interaction);

    /// Whether a swipe that is impossible now is tried again: until the swap ends, or the next one after a fusion.
    virtual bool IsSwapping() const { return isSwapping; }

    virtual DeltaTime RevertTime() const { return times.FalseSwapTime.Value(); }

    /// Null when the tap is to be dropped.
    Cell* FindTappedCell(const Interaction& interaction) const;
    void DoubleTap(Interaction& interaction, Cell& cell);
    bool CanBeSwapped(ICellObject* piece) const;
    void ResetSelection(Interaction& interaction);

    const SwapTimes& times;
    std::shared_ptr<const SelectionFilter> tapFilter, swapFilter;

private:
    Interaction& TakeGesture();
    void Process(Interaction& interaction);
    bool IsTimeout(const Interaction& interaction) const;

    void SetSwap(Interaction& interaction);
    void BeginSwap(Interaction& interaction, Interaction::State finalState);
    void EndMove(Interaction& interaction, Interaction::State finalState, const ICellObject& piece,
                 IMoveCellObjectComponent& move);
    void ExchangePieces(Interaction& interaction);
    void BeginCheck(Interaction& interaction);
    void EndCheck(Interaction& interaction);
    void EndSwapping(Interaction& interaction);
    void FinishUserAction(Interaction& interaction);

    bool CanLeave(CellPosition from, CellPosition to, ICellObject* piece) const;
    bool CanCross(CellPosition from, CellPosition to) const;
    void FireTapEvent(ICellObject& piece, bool isFirstTap);
    void FireSwipeEvent(const Interaction& interaction, bool isValid, bool isReverse);

    ITopologyBoardComponent* topology = nullptr;
    const ITargetsManagerBoardComponent* targets = nullptr;
    IMatchBoardComponent* match = nullptr;
    IStabilityBoardComponent* stability = nullptr;

    std::vector<Interaction*> interactions, ticked; // from the oldest
    const ICellObject* lastDragged = nullptr;
    bool isActive = true, isSwapping = false;
};

template <class Self, class TComponent>
class SelectionFeature : public BoardComponentFeature<Self, TComponent>, public SwapTimes {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature<Self, TComponent>::Serialize(s);
        s.AddAny(SwapTime, FalseSwapTime);
    }
};

class SelectionTypeBBoardComponentFeature
    : public SelectionFeature<SelectionTypeBBoardComponentFeature, ISelectionBoardComponent> {
public:
    static constexpr std::string_view Guid = "395EC163-C9D7-4F55-8A1B-42CA80A44230";
};

/// Another way to play: the first tap selects a piece, a tap on its neighbour exchanges them, and only a second tap on
/// the same piece sets it off.
class SelectThenSwapComponent : public ISelectionBoardComponent {
public:
    using ISelectionBoardComponent::ISelectionBoardComponent;
    void Drag(CellPosition) override {}

protected:
    void SetSelection(Interaction& interaction) override;
    bool CanBegin(CellPosition) const override { return true; }
    void OnSwapped(Interaction&) override {} // the next tick sees to it
    bool IsSwapping() const override { return false; }
    DeltaTime RevertTime() const override { return times.SwapTime.Value(); }
};

class SelectionTypeABoardComponentFeature
    : public SelectionFeature<SelectionTypeABoardComponentFeature, SelectThenSwapComponent> {
public:
    static constexpr std::string_view Guid = "C83A3E3C-42D7-481C-94B7-FF983DC0F068";
};

} // namespace Puzzle::Match3
