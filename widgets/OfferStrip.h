#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Below a window: what several features offer there, a page each. They come by one after the other, there and back;
/// the player can draw them to the side.
class OfferStrip final : public Engine::Component, public Engine::DragHandler {
public:
    void Clear();
    /// `fill` may put something on it; a page without anything goes. Lower places are seen before higher ones.
    void AddPage(const std::function<void(Engine::SceneObject& page)>& fill, int place = 1);

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

    void Describe(Base::Fields& f) override { FIELDS(f, delayBeforeSlideAds); }

protected:
    void Created() override;
    void Update() override;

private:
    float delayBeforeSlideAds = 5; // seconds
    int PageCount() const { return static_cast<int>(pages.size()); }
    void MoveOn();
    void ShowDots();

    struct Page {
        Engine::Ref<Engine::SceneObject> object;
        int place;
    };
    std::vector<Page> pages;
    Engine::Ref<Engine::SceneObject> dots; // none as long as there is one page
    int chosen = 0, step = 1;
    float place = 0; // the page that is in the middle; between two while they move
    float time = 0;  // seconds that it is shown
    bool isDragged = false;
};

} // namespace Dodi
