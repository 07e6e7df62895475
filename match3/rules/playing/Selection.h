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

/// One gesture of the player, from the touch until its move has been made or undone.
class UserInteractionData {
public:
    enum class State : std::int32_t {
        NoSelection = 0,
        BeforeSelection = 1, // a tap is handled in the next tick
        Selected = 2,        // a piece is selected and waits for another tap
        BeforeSwap = 3,      // a swipe is handled in the next tick
        Swapping = 4,
        Swapped = 5,
        SwapChecking = 6, // waits for hits in the two cells
        Swapping_Reverting = 7,
        Swapping_Reverted = 8,
    };

    explicit UserInteractionData(ISelectionBoardComponent& selection) : selection(selection) {}

    CellPosition SwapIntentionFrom() const { return from; }
    CellPosition SwapIntentionTo() const { return to; }

    /// Pieces that are in the two cells now, or null.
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

    std::shared_ptr<ReleasableLock> swapLock; // locks the cells during the swap, then the pieces during the check
    ICellObject *swapped1 = nullptr, *swapped2 = nullptr;
    int movingPieces = 0; // pieces of the swap that have not arrived yet
    bool wasHit = false;  // something in the two cells has been hit
    Base::Connections hitConnections;
};

/// Cells that the player can use while a tutorial restricts the input.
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
    ValueRef<DeltaTime> SwapTime, FalseSwapTime; // duration of a swap, and of its undoing
};

/// Turns gestures of the player into moves. A swipe swaps two pieces. If nothing in their cells is hit as a result,
/// they are swapped back, and no move is spent. A tap activates a piece that reacts to taps.
class ISelectionBoardComponent : public BoardComponent<SelectionTypeABoardComponentData> {
public:
    static constexpr Match3::MoveCause MoveCause{"user"};

    /// Raised even if gestures are switched off: a tool may use the gesture instead.
    mutable Base::Signal<CellPosition> BeforeTap;
    mutable Base::Signal<CellPosition /*from*/, CellPosition /*to*/> BeforeSwap;

    mutable Base::Signal<CellPosition> Tapped, DoubleTapped;
    mutable Base::Signal<const UserInteractionData&> Swap; // also raised for a refused swipe
    mutable Base::Signal<ObjectId> SwapFinished;           // raised for each piece of a swap that has arrived
    mutable Base::Signal<CellPosition> SelectionChanged;   // `Invalid`: nothing is selected now

    ISelectionBoardComponent(const Origin& origin, const SwapTimes& times) : BoardComponent(origin), times(times) {}

    void Tap(CellPosition position);
    virtual void Drag(CellPosition position);

    /// If the cells are no neighbours, this counts as a tap on `to`.
    void Swipe(CellPosition from, CellPosition to);

    bool CanTap(CellPosition position) const;
    bool CanSwap(CellPosition from, CellPosition to) const;

    /// Whether a tap would activate the piece in this cell.
    bool IsAllowDoubleTap(CellPosition position) const;

    /// Return the topmost piece in a cell that reacts to taps, or that can be swapped; null if there is none.
    ICellObject* GetTapObject(CellPosition position) const;
    ICellObject* GetSwapObject(CellPosition position) const;

    /// Restrict the player's input to some cells; null removes the restriction.
    void SetTapFilter(std::shared_ptr<const SelectionFilter> filter) { tapFilter = std::move(filter); }
    void SetSwapFilter(std::shared_ptr<const SelectionFilter> filter) { swapFilter = std::move(filter); }

    /// Switches gestures on or off. While they are off, new gestures are ignored. Gestures that have not moved anything
    /// yet have to wait, or are dropped with `needResetSelection`. A swap that has begun always continues.
    void SetSelectionActivity(bool enabled, bool needResetSelection);
    bool SelectionActivity() const { return isActive; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    using Interaction = UserInteractionData;

    void OnInit() override;

    /// Handles a tap, in the tick after the touch.
    virtual void SetSelection(Interaction& interaction);

    /// Whether a swipe that began in this cell is accepted.
    virtual bool CanBegin(CellPosition from) const { return from != CellPosition::Invalid; }

    /// Called when one of the two pieces of a swap has arrived.
    virtual void OnSwapped(Interaction& interaction);

    /// While this is true, a swipe that is impossible now is tried again in each tick instead of being refused. By
    /// default, it is true during a swap, and after a fusion until the end of the next swap.
    virtual bool IsSwapping() const { return isSwapping; }

    virtual DeltaTime RevertTime() const { return times.FalseSwapTime.Value(); }

    /// Returns null if the tap must be ignored.
    Cell* FindTappedCell(const Interaction& interaction) const;
    void DoubleTap(Interaction& interaction, Cell& cell);
    bool CanBeSwapped(ICellObject* piece) const;
    void ResetSelection(Interaction& interaction);

    const SwapTimes& times;
    std::shared_ptr<const SelectionFilter> tapFilter, swapFilter;

private:
    Interaction& FindOrAddInteraction();
    void Process(Interaction& interaction);
    bool IsTimeout(const Interaction& interaction) const;

    /// Handles a swipe, in the tick after it.
    void SetSwap(Interaction& interaction);
    void BeginSwap(Interaction& interaction, Interaction::State finalState);
    void EndMove(Interaction& interaction, Interaction::State finalState, const ICellObject& piece,
                 IMoveCellObjectComponent& move);
    void ExchangePieces(Interaction& interaction);
    void BeginCheck(Interaction& interaction);
    void EndCheck(Interaction& interaction);
    void EndSwapping(Interaction& interaction);
    void FinishUserAction(Interaction& interaction);

    /// Whether a swap can move `piece` from one cell to the other. If `piece` is null: whether another piece can be
    /// swapped into the cell `from`.
    bool CanLeave(CellPosition from, CellPosition to, ICellObject* piece) const;
    bool CanCross(CellPosition from, CellPosition to) const;
    void FireTapEvent(ICellObject& piece, bool isFirstTap);
    void FireSwipeEvent(const Interaction& interaction, bool isValid, bool isReverse);

    ITopologyBoardComponent* topology = nullptr;
    const ITargetsManagerBoardComponent* targets = nullptr;
    IMatchBoardComponent* match = nullptr;
    IStabilityBoardComponent* stability = nullptr;

    /// The oldest first. `tickedInteractions` is a copy for the loop in Tick(), during which interactions may end.
    std::vector<Interaction*> interactions, tickedInteractions;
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

/// The usual controls, which all levels of the game have.
class SelectionTypeBBoardComponentFeature
    : public SelectionFeature<SelectionTypeBBoardComponentFeature, ISelectionBoardComponent> {
public:
    static constexpr std::string_view Guid = "395EC163-C9D7-4F55-8A1B-42CA80A44230";
};

/// Alternative controls: the first tap selects a piece, a tap on its neighbour swaps both, and a second tap on the same
/// piece activates it.
class SelectThenSwapComponent : public ISelectionBoardComponent {
public:
    using ISelectionBoardComponent::ISelectionBoardComponent;
    void Drag(CellPosition) override {} // only taps activate pieces

protected:
    void SetSelection(Interaction& interaction) override;
    bool CanBegin(CellPosition) const override { return true; } // from outside the board, a swipe counts as a tap
    void OnSwapped(Interaction&) override {}                    // handled in the next tick
    bool IsSwapping() const override { return false; }
    DeltaTime RevertTime() const override { return times.SwapTime.Value(); }
};

class SelectionTypeABoardComponentFeature
    : public SelectionFeature<SelectionTypeABoardComponentFeature, SelectThenSwapComponent> {
public:
    static constexpr std::string_view Guid = "C83A3E3C-42D7-481C-94B7-FF983DC0F068";
};

} // namespace Puzzle::Match3
