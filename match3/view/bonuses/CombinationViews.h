#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"

#include <optional>

// Views of combinations of two special pieces, and of the cargo that seekers drop. They consist of effects only.
namespace Puzzle::Match3 {

class CombinationView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    /// Effects of an explosion.
    struct Blast {
        Engine::Ref<Engine::SceneObject> effect;
        BoardShakeData boardShake;
        std::optional<GlassBreakData> glassBreak;
        std::string feedback; // moment in FeedbackTable::pieces; may be empty

        void Describe(Base::Fields& f) { FIELDS(f, effect, boardShake, glassBreak, feedback); }
    };
    void Show(const Blast& played);

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> charge; // effect of the merge for two pieces in a row; rotated for a column
    std::string chargeFeedback;              // moment in FeedbackTable::pieces for the merge; may be empty
    Blast blast, secondBlast;                // `secondBlast` is for columns
    bool isGlowCells = true;                 // plays a glow on each cell that is hit

    bool haveBombsGlowed = false; // the cells of the two bombs
};

/// View of a bomb or a rocket that a seeker has dropped.
class SeekerCargoView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnChangedCell() override;

private:
    Engine::Ref<Engine::SceneObject> effect;
    BoardShakeData boardShake;
};

} // namespace Puzzle::Match3
