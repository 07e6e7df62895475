#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"

#include <optional>

/// The views of what two special pieces make together, and of what seekers drop. They are nothing but effects.
namespace Puzzle::Match3 {

class CombinationView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    /// What is seen and felt when it goes off.
    struct Blast {
        Engine::Ref<Engine::SceneObject> effect;
        BoardShakeData boardShake;
        std::optional<GlassBreakData> glassBreak;
        std::string feedback; // the moment of its kind that is heard and felt; may be empty

        void Describe(Base::Fields& f) { FIELDS(f, effect, boardShake, glassBreak, feedback); }
    };
    void Show(const Blast& what);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> charge; // as two pieces melt that stood side by side; it is turned for others
    std::string chargeFeedback;              // the moment that is heard and felt then; may be empty
    Blast blast, secondBlast;                // the second one is for columns
    bool isGlowCells = true;                 // those that it hits
};

/// The bomb or rocket that a seeker has dropped.
class SeekerCargoView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnChangedCell() override;

private:
    Engine::Ref<Engine::SceneObject> effect;
    BoardShakeData boardShake;
};

} // namespace Puzzle::Match3
