#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class EditorSpecialObjectCounterBoardComponentData
    : public BoardComponentData<EditorSpecialObjectCounterBoardComponentData> {
public:
    static constexpr std::string_view Name = "SpecialObjectCounter", Guid = "ECAF456E-4F83-40BE-B66E-07433E4C82C2";
};

/// Raises signals for the level editor when an element is added or removed that can be a goal. Only the rules of the
/// editor contain this component.
class IEditorSpecialObjectCounterBoardComponent : public BoardComponent<EditorSpecialObjectCounterBoardComponentData> {
public:
    mutable Base::Signal<const IEntityData&> GoalsEntityAdded, GoalsEntityRemoved;

    using BoardComponent::BoardComponent;

protected:
    void OnInit() override;
};

class EditorSpecialObjectCounterBoardComponentFeature
    : public BoardComponentFeature<EditorSpecialObjectCounterBoardComponentFeature,
                                   IEditorSpecialObjectCounterBoardComponent> {
public:
    static constexpr std::string_view Guid = "FFF48484-71B0-4FA1-9209-A54ADC9A30ED";
    bool WorkInEditor() const override { return true; }
};

} // namespace Puzzle::Match3
