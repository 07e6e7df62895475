#pragma once

#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"

namespace Dodi {

/// Below a window: what several features offer there, a page each, as wide as the screen. They come by one after the
/// other, there and back; the player can draw them to the side.
class OfferStrip final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::ScrollView>;

    void Clear();
    /// `fill` may put something on it; a page without anything goes. Lower places are seen before higher ones.
    void AddPage(const std::function<void(Engine::SceneObject& page)>& fill, int place = 1);

    void Describe(Base::Fields& f) override { FIELDS(f, delayBeforeSlideAds, slidesOnReturn); }

protected:
    void Created() override;
    void Update() override;

private:
    /// There are others than before: the first one is seen.
    void Restart();
    void SlideOn();
    void ShowDots();
    int PageCount() const { return static_cast<int>(pages.size()); }

    struct Page {
        Engine::Ref<Engine::SceneObject> object;
        int place;
    };
    std::vector<Page> pages; // as they were added, which is how they come by
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<Engine::SceneObject> dots; // none as long as there is one page
    Engine::Tween slide;
    float delayBeforeSlideAds = 5, time = 0; // seconds
    bool slidesOnReturn = true;              // who comes back to the game sees something new
    int next = 1, step = 1;
};

} // namespace Dodi
