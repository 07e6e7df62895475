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
    void OnInit() override;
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
    int glows = 0;                              // so far
};

/// The device is strong enough for the largest effects.
bool HasAllEffects(const ViewContext& context);

/// An effect over the whole screen, one at a time. Weak devices are spared it, unless the rules want it there, too.
template <class T>
class ScreenEffectView : public BoardComponentView<T> {
protected:
    bool Begin() {
        constexpr DeltaTime Duration(1000);
        const bool isBusy = this->ActionScheduler.HasActions();
        if (isBusy || !(this->Rule().ShowOnWeakDevices || HasAllEffects(this->Context()))) return false;
        this->ActionScheduler.AddAction("over", Duration, [] {});
        return true;
    }
};

/// A flash over the whole screen, and another one at the goals.
class ScreenLightningView final : public ScreenEffectView<IScreenLightningBoardComponent> {
public:
    void Show();
    void Describe(Base::Fields& f) override { f("flash", flash)("goalsFlash", goalsFlash); }

private:
    Engine::Ref<Engine::SceneObject> flash, goalsFlash;
};

/// Glass breaks at the upper and the lower edge of the screen.
class GlassBreakView final : public ScreenEffectView<IGlassBreakBoardComponent> {
public:
    void Break();
    void Describe(Base::Fields& f) override { f("glass", glass); }

private:
    Engine::Ref<Engine::SceneObject> glass; // as it flies from the lower edge
};

} // namespace Puzzle::Match3
