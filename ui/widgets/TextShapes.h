#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Base class of components that place the letters of the text on the same object, again whenever the text has changed.
class TextShape : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Text>;

    void Refresh();
    void FieldsChanged() override;

protected:
    Engine::Text& TextComponent() const;
    virtual void Shape(Engine::Text& text) = 0;

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    Base::Connection changes;
    bool needsRefresh = true;
    Base::Vector2 shapedSize;
};

/// Bends a text along a circle, as on the ribbon of a title.
class CircleCurvedText final : public TextShape, public IActiveChangeHandler {
public:
    /// Lets the letters pop up one after the other, each for `duration` seconds.
    Engine::Tween DOPunchChars(float duration = 0.21f);
    void ActiveChangeHandle(bool isShown) override { isAppearancePending = isShown && appearsWithFrame; }

    int UpdateOrder() const override { return 400; }
    void Describe(Base::Fields& f) override { FIELDS(f, radius, appearsWithFrame); }

protected:
    void Shape(Engine::Text& text) override;
    void LateUpdate() override;

private:
    float radius = 2365;              // of the first line
    bool appearsWithFrame = false;    // the letters pop up when the window is shown
    bool isAppearancePending = false; // the next LateUpdate() calls DOPunchChars()
    Engine::Sequence appearance;
};

/// Bends a text along a curve.
class WarpText final : public TextShape {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, vertexCurve, curveScale); }

protected:
    void Shape(Engine::Text& text) override;

private:
    Base::Curve vertexCurve{{{0, 0}, {0.25f, 2}, {0.5f, 0}, {0.75f, 2}, {1, 0}}}; // over the width of the text
    float curveScale = 1;
};

/// Gives a text the largest font size at which it fits, in steps, so that neighbours look alike.
class TextAutoSizeClamper final : public TextShape {
public:
    float ClampFontSize(float value) const;

    int UpdateOrder() const override { return 390; }
    void Describe(Base::Fields& f) override { FIELDS(f, fontStep, minSize, maxSize); }

protected:
    void Shape(Engine::Text& text) override;

private:
    float fontStep = 5, minSize = 20, maxSize = 50;
};

/// Makes its rectangle as large as a text on it, within limits.
class TextSizer final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    /// Updates the size at once. After a change of the text this happens by itself before the next frame is drawn.
    void Refresh();
    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    Engine::Ref<Engine::Text> text;
    bool resizeTextObject = true, controlsWidth = true, controlsHeight = true;
    Base::Vector2 padding, minSize, maxSize{1000, 1e9f};

    std::string sizedText; // text and size after the last Refresh()
    Base::Vector2 sizedTo;
};

} // namespace Dodi
