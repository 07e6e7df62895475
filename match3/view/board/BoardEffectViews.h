#pragma once

#include "base/Curve.h"
#include "match3/rules/elements/BoardEffects.h"
#include "match3/view/board/BoardComponentView.h"

#include <map>

/// Effects that pieces play on the board or the screen as a whole.
namespace Puzzle::Match3 {

struct BoardShakeData {
    Base::Curve shakeCurve; // how far, in cells, over the seconds
    float intensity = 12;
    int startDelayMs = 0;
    bool isDoNotChange = false; // others wait until it is over

    void Describe(Base::Fields& f);
};

class BoardShakeView final : public BoardComponentView<IBoardShakeBoardComponent> {
public:
    void Shake(const BoardShakeData& data);
    bool IsShaking() const { return isShaking; }

protected:
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void End();

    BoardShakeData shake;
    Base::Vector3 home;
    float time = 0; // seconds, the delay included
    bool isShaking = false;
};

/// Lights up cells that are hit.
class GlowCellView final : public BoardComponentView<IGlowCellBoardComponent> {
public:
    void GlowCell(CellPosition cell);
    void Describe(Base::Fields& f) override { f("glow", glow); }

protected:
    void OnInit() override;

private:
    Engine::Ref<Engine::SceneObject> glow;
    std::map<std::pair<int, int>, int> shining; // how many at each cell
};

/// A flash over the whole screen, as long as its particles last.
class ScreenLightningView final : public BoardComponentView<IScreenLightningBoardComponent> {
public:
    void Show();
    void Describe(Base::Fields& f) override { f("flash", flash); }

private:
    Engine::Ref<Engine::SceneObject> flash;
};

} // namespace Puzzle::Match3
