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

// Effects that views of pieces play on the whole board or the whole screen.
namespace Puzzle::Match3 {

struct BoardShakeData {
    Base::Curve shakeCurve; // strength in cells, over time in seconds
    float intensity = 8;    // speed of the movement; doesn't change its size
    int startDelayMs = 0;
    bool isDoNotChange = false; // other shakes are ignored until this one is over

    void Describe(Base::Fields& f);
    /// Duration of the shake including its delay.
    float Seconds() const { return static_cast<float>(startDelayMs) / 1000 + shakeCurve.Duration(); }
    /// Returns the offset from the position at rest. `seconds` counts from the start, including the delay. Each seed
    /// gives a different movement.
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
    Base::Vector3 restPosition;
    float time = 0; // seconds since the start, including the delay
    float seed = 0; // of the current shake, so that each one moves differently
    bool isShaking = false;
};

/// Darkens the whole screen for a while.
class BoardShadeComponentView final : public BoardComponentView<IBoardShadeComponent> {
public:
    /// `curve` gives the opacity of the dimming, over time from 0 to 1.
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
    /// Plays a glow on a cell. Returns null if glows are disabled, or if the cell has the maximum already.
    Engine::SceneObject* GlowCell(CellPosition cell);
    void Describe(Base::Fields& f) override { FIELDS(f, glow); }

protected:
    void OnInit() override;

private:
    Engine::Ref<Engine::SceneObject> glow;
    std::map<std::pair<int, int>, int> glowCounts; // by cell
    int totalGlows = 0;                            // for unique action names
};

/// Returns true if the device is strong enough for the largest effects.
bool IsStrongDevice(const ViewContext& context);

struct ScreenLightningData {
    int startDelayMs = 0;

    void Describe(Base::Fields& f) { FIELDS(f, startDelayMs); }
};

struct GlassBreakData {
    int startDelayMs = 0;
    bool fixPosition = false; // keeps the glass at the edges of the screen when the camera moves

    void Describe(Base::Fields& f) { FIELDS(f, startDelayMs, fixPosition); }
};

/// Base of effects over the whole screen. A new effect is ignored while another one of the same view plays. Weak
/// devices skip it, unless the component has ShowOnWeakDevices.
template <class T>
class ScreenEffectView : public BoardComponentView<T> {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, animationTime); }

protected:
    void Begin(int startDelayMs, std::function<void()> show) {
        const bool isBusy = this->ActionScheduler.HasActions();
        if (isBusy || !(this->Rule().ShowOnWeakDevices || IsStrongDevice(this->Context()))) return;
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

    int animationTime = 1000; // milliseconds

    std::vector<Engine::Ref<Engine::SceneObject>> shown;
};

/// Flash over the whole screen, and another one over the goals panel.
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

/// Glass that breaks at the upper and the lower edge of the screen.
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
    /// Moves one glass to the lower edge of the screen, the other one to the upper edge.
    void PlaceGlass();

    Engine::Ref<Engine::SceneObject> glass; // template for the lower edge
    bool isFixed = false;
};

} // namespace Puzzle::Match3
