#pragma once

#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

namespace Puzzle::Match3 {

/// The base of what shows a T of the board's rules. What it has scheduled and subscribed to ends with the level.
template <class T>
class BoardComponentView : public BoardComponentViewBinding {
public:
    Puzzle::ActionScheduler ActionScheduler;

    const T& Rule() const { return static_cast<const T&>(Observer()); }
    /// The board that it belongs to.
    const Board& GetBoard() const { return *Observer().Owner(); }
    bool Updatable() const override { return true; }

protected:
    void OnUpdate(DeltaTime dTime) override { ActionScheduler.Update(dTime); }
    void OnBeforeDestroy() override {
        modelEvents.Clear();
        ActionScheduler.Clear();
        BoardComponentViewBinding::OnBeforeDestroy();
    }

    Base::Connections modelEvents;
};

} // namespace Puzzle::Match3
