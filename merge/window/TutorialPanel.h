#pragma once

#include "merge/window/Widgets.h"
#include "ui/tutorials/Tips.h"

namespace MergeGame {

/// Shows the tutorials of a merge game over all other windows (frame "MergeTutorial").
class TutorialPanel final : public Dodi::BaseFrame {
public:
    /// Shows the tutorials of this game, as long as it runs.
    void Show(MergeController& newGame);

    /// The back button doesn't end a tutorial. Another frame may handle it.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    Dodi::Tip TipFor(const TutorialStep& step) const;
    /// Returns the spot of the cell that `find` returns at each moment.
    Dodi::Spot SpotOfFound(std::function<const CellLogic*()> find) const;
    Dodi::Spot SpotOfCell(const TutorialCell& cell) const;
    Dodi::Spot SpotAround(const std::vector<TutorialCell>& cells) const;
    /// Returns the middle of the area, as a spot without a size.
    Dodi::Spot SpotOfScreen(const TutorialStep::ScreenArea& area) const;
    /// Returns a spot with the same middle. `size` is in units of the window.
    Dodi::Spot Resized(Dodi::Spot spot, Base::Vector2 size) const;
    /// Returns a position as a fraction of the screen, or nothing if the item of the text doesn't exist.
    std::optional<Base::Vector2> TextPosition(const TutorialStep& step) const;
    void AddHandSpots(const TutorialStep& step, std::vector<Dodi::Spot>& spots) const;

    Engine::Ref<MergeController> game;
    const TutorialStep* shownStep = nullptr;
    Base::Vector2 lowPlace{0.5f, 0.325f}; // for texts about items further up; as a fraction of the screen
    Engine::Ref<Dodi::Tips> tips;
};

} // namespace MergeGame
