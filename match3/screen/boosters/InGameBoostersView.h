#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class FadePresenter;

/// Connects the boosters of the rules with their panel, and with the host, which knows how many the player has.
class InGameBoostersView final : public BoardComponentView<IInGameBoostersBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void Select(BoosterChoice booster) const;
    void ShowSelected(BoosterChoice booster);
    /// Called when a booster has been used, or could not be. Notifies the host only if it has worked.
    void OnBoosterApplied(const BoosterApplyEvent& applied) const;
    /// What is dimmed while a booster is selected.
    enum class Shade { None, AroundBoard, Everything };
    void SetShade(Shade newShade);
    void UpdateShadeHoles() const;

    Engine::Ref<FadePresenter> shadeTemplate, shade;
    Shade currentShade = Shade::None;
    Engine::Ref<IBoostersPanelControl> panel;
    IMatch3GameUI* ui = nullptr;
};

} // namespace Puzzle::Match3
