#pragma once

#include "base/Curve.h"
#include "match3/rules/elements/BoardEffects.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardComponentView.h"
#include "match3/view/pool/ObjectPool.h"

#include <functional>
#include <map>
#include <utility>
#include <vector>

/// Effects that pieces play on the board or the screen as a whole.
namespace Puzzle::Match3 {

struct BoardShakeData {
    Base::Curve shakeCurve; // how far, in cells, over the seconds
    float intensity = 8;
    int startDelayMs = 0;
    bool isDoNotChange = false; // others wait until it is over

    void Describe(Base::Fields& f);
    /// How long the shake lasts, with its delay.
    float Seconds() const { return static_cast<float>(startDelayMs) / 1000 + shakeCurve.Duration(); }
    /// The offset from the place at rest, so many seconds after the start. Each seed gives other movements.
    Base::Vector3 OffsetAt(float seconds, float seed) const;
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
    float from = 0; // no two are the same
    bool isShaking = false;
};

/// Darkens the whole screen for a while.
class BoardShadeComponentView final : public BoardComponentView<IBoardShadeComponent> {
public:
    /// The curve goes from 0 to 1, and says how dark it is.
    void Play(Base::Curve curve, float seconds);

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    Base::Curve playCurve;
    float playTime = 0, playDuration = 0;
};

/// Lights up cells that are hit.
class GlowCellView final : public BoardComponentView<IGlowCellBoardComponent> {
public:
    /// Null where there is enough light already.
    Engine::SceneObject* GlowCell(CellPosition cell);
    void Describe(Base::Fields& f) override { FIELDS(f, glow); }

protected:
    void OnInit() override;

private:
    Engine::Ref<Engine::SceneObject> glow;
    std::map<std::pair<int, int>, int> shining; // how many at each cell
    int glows = 0;                              // so far
};

/// The device is strong enough for the largest effects.
bool HasAllEffects(const ViewContext& context);

struct ScreenLightningData {
    int startDelayMs = 0;

    void Describe(Base::Fields& f) { FIELDS(f, startDelayMs); }
};

struct GlassBreakData {
    int startDelayMs = 0;
    bool fixPosition = false; // it stays at the edges of the screen when the camera moves

    void Describe(Base::Fields& f) { FIELDS(f, startDelayMs, fixPosition); }
};

/// An effect over the whole screen, one at a time and for a time that the designer sets. Weak devices are spared it,
/// unless the rules want it there, too.
template <class T>
class ScreenEffectView : public BoardComponentView<T> {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, animationTime); }

protected:
    void Begin(int startDelayMs, std::function<void()> show) {
        const bool isBusy = this->ActionScheduler.HasActions();
        if (isBusy || !(this->Rule().ShowOnWeakDevices || HasAllEffects(this->Context()))) return;
        this->ActionScheduler.AddAction("show", DeltaTime(startDelayMs), std::move(show));
        this->ActionScheduler.AddAction("over", DeltaTime(startDelayMs + animationTime), [this] { End(); });
    }
    Engine::SceneObject& PutOnScreen(const Engine::SceneObject& effect) {
        Engine::SceneObject& object = this->Context().ObjectPool().GetObject(effect, this->Owner().Object());
        shown.emplace_back(&object);
        return object;
    }
    void OnBeforeDestroy() override {
        End();
        BoardComponentView<T>::OnBeforeDestroy();
    }
    const std::vector<Engine::Ref<Engine::SceneObject>>& Shown() const { return shown; }

private:
    void End() {
        for (auto& object : std::exchange(shown, {}))
            if (object) DestroyWithPool(*object);
    }

    int animationTime = 1000; // ms

    std::vector<Engine::Ref<Engine::SceneObject>> shown;
};

/// A flash over the whole screen, and another one at the goals.
class ScreenLightningView final : public ScreenEffectView<IScreenLightningBoardComponent> {
public:
    void Show(const ScreenLightningData& data);
    void Describe(Base::Fields& f) override {
        ScreenEffectView::Describe(f);
        FIELDS(f, flash, goalsFlash);
    }

private:
    Engine::Ref<Engine::SceneObject> flash, goalsFlash;
};

/// Glass breaks at the upper and the lower edge of the screen.
class GlassBreakView final : public ScreenEffectView<IGlassBreakBoardComponent> {
public:
    void Break(const GlassBreakData& data);
    void Describe(Base::Fields& f) override {
        ScreenEffectView::Describe(f);
        FIELDS(f, glass);
    }

protected:
    void OnUpdate(DeltaTime dTime) override;

private:
    /// One below, and one above.
    void Place();

    Engine::Ref<Engine::SceneObject> glass; // as it flies from the lower edge
    bool isFixed = false;
};

} // namespace Puzzle::Match3
