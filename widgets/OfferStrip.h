#pragma once

#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"

namespace Dodi {

/// Scrolls a row of offers, each as wide as the screen or window, to one of them. If the player takes hold of the row
/// meanwhile, it goes on to the nearest offer when they have let go.
class OfferSlide final {
public:
    void Start(Engine::ScrollView& row, int index, int count);
    /// Must be called each frame.
    void Update(Engine::ScrollView& row, int count);
    /// Leaves the row where it is.
    void Stop();

private:
    Engine::Tween tween;
    bool isUnfinished = false; // true until the row rests at an offer
};

/// Strip below a window with offers of several features: one page each, as wide as the screen. The pages change by
/// themselves, forwards and then backwards; the player can also swipe.
class OfferStrip final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::ScrollView>;

    void Clear();
    /// Adds a page, and calls `fill` to put content on it. A page that stays empty is removed. Pages are sorted by
    /// `order`, lowest first.
    void AddPage(const std::function<void(Engine::SceneObject& page)>& fill, int order = 1);

    void Describe(Base::Fields& f) override { FIELDS(f, delayBeforeSlideAds, slidesOnReturn); }

protected:
    void Created() override;
    void Update() override;

private:
    /// Returns to the first page, because pages were added or removed.
    void Restart();
    void SlideOn();
    void ShowDots();
    int PageCount() const { return static_cast<int>(pages.size()); }

    struct Page {
        Engine::Ref<Engine::SceneObject> object;
        int order;
    };
    std::vector<Page> pages; // in the order in which they were added; they change by themselves in this order, too
    Engine::Ref<Engine::ScrollView> scroll;
    Engine::Ref<Engine::SceneObject> dots; // null until there is a second page
    OfferSlide slide;
    float delayBeforeSlideAds = 5, time = 0; // seconds
    bool slidesOnReturn = true;              // the page changes when the player returns to the app
    int next = 1, step = 1;                  // index of the next page in `pages`; 1: forwards, -1: backwards
};

} // namespace Dodi
