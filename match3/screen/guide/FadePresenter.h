#pragma once

#include "base/Curve.h"
#include "engine/ui/Graphic.h"

#include <vector>

namespace Puzzle::Match3 {

/// Darkens the screen but for some holes, and can hold back the touches beside them.
class FadePresenter final : public Engine::Graphic {
public:
    enum class Touches { Pass, OnlyInHoles, None };

    /// Raised for every touch while it is there, wherever that has gone.
    Base::Signal<bool /*isBesideHoles*/> FadeClick;
    Base::Signal<> FadeInFinished, FadeOutFinished;

    void FadeIn() { Start(true); }
    /// When it has already gone, nobody is told.
    void FadeOut();
    bool IsFading() const { return isFading; }
    /// At once.
    void Dispose();

    void SetTouches(Touches value) { touches = value; }

    /// In its own space. Corners where two holes meet at an edge are not rounded, so that together they look like one.
    void SetHoles(std::vector<Base::Rect> value);

    bool IsAt(Base::Vector2 point) const override;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Build(std::vector<Part>& parts) const override;

private:
    void Start(bool isIn);
    void ShowAlpha();
    bool IsInHole(Base::Vector2 point) const;
    void AddCorner(Engine::Shape& shape, Base::Vector2 corner, Base::Vector2 inwards) const;

    Base::Curve fadeCurve = Base::Curve::Linear();
    float fadeDuration = 0.5f; // in seconds
    float cornerRadius = 24;

    std::vector<Base::Rect> holes;
    Touches touches = Touches::Pass;
    bool isFading = false, isIn = false;
    float time = 0; // since the fade began
};

} // namespace Puzzle::Match3
