#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

namespace Engine {
class TextureImage;
}

namespace Dodi {

/// A layer that the player rubs off with his finger. How much of it is gone is counted in cells; when it is enough, the
/// rest goes by itself.
class ScratchCardMask final : public Engine::Component, public Engine::DragHandler {
public:
    Base::Signal<float /*progress*/, bool /*isRevealed*/> RevealProgressChanged;

    void Restore();
    float RevealProgress() const { return static_cast<float>(touchedCells) / static_cast<float>(Columns * Rows); }
    bool IsRevealed() const { return RevealProgress() >= revealedAt; }

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override;

private:
    static constexpr int Columns = 16, Rows = 8, Width = 512, Height = 256; // of the texture

    /// In shares of the card.
    Base::Vector2 PointOf(const Engine::PointerEvent& event) const;
    bool Stamp(Base::Vector2 point);

    Engine::Ref<Engine::TextureImage> image;
    float revealedAt = 0.75f, brushRadius = 0.17f; // of the height
    float duration = 0.5f;                         // of the end, in seconds
    Base::Color color{0.78f, 0.8f, 0.86f, 1}, pattern{0.69f, 0.71f, 0.79f, 1};

    bool cells[Columns][Rows] = {};
    int touchedCells = 0;
    Base::Vector2 last;
};

} // namespace Dodi
