#pragma once

#include "merge/window/Widgets.h"
#include "ui/tutorials/Tips.h"

namespace MergeGame {

/// Shows the steps of a merge game's tutorials over everything else. The frame is "MergeTutorial".
class TutorialPanel final : public Dodi::BaseFrame {
public:
    /// For as long as the game runs.
    void Show(MergeController& newGame);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    Dodi::Tip TipFor(const TutorialStep& step) const;
    /// Of the cell that `find` finds at the moment.
    Dodi::Spot SpotOfFound(std::function<const CellLogic*()> find) const;
    Dodi::Spot SpotOfCell(const TutorialCell& cell) const;
    Dodi::Spot SpotAround(const std::vector<TutorialCell>& cells) const;
    /// Only its middle.
    Dodi::Spot SpotOfScreen(const TutorialStep::ScreenArea& area) const;
    /// So many units of the window, with the same middle.
    Dodi::Spot Resized(Dodi::Spot spot, Base::Vector2 size) const;
    /// In shares of the screen; none when the item is not there.
    std::optional<Base::Vector2> PlaceOfText(const TutorialStep& step) const;
    void AddHandSpots(const TutorialStep& step, std::vector<Dodi::Spot>& spots) const;

    Engine::Ref<MergeController> game;
    const TutorialStep* shown = nullptr;
    Base::Vector2 lowPlace{0.5f, 0.325f}; // in shares of the screen, for texts of what lies further up on the board
    Engine::Ref<Dodi::Tips> tips;
};

} // namespace MergeGame
