#pragma once

#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

namespace Puzzle::Match3 {

/// Base of the views of board components; T is the component's class. Scheduled actions and connections in
/// `modelEvents` end with the level.
template <class T>
class BoardComponentView : public BoardComponentViewBinding {
public:
    Puzzle::ActionScheduler ActionScheduler;

    const T& Rule() const { return static_cast<const T&>(Observer()); }
    /// The board of the component.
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
