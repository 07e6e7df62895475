/*
 * Pages through a row of offers by itself and marks the current one with dots. In each frame the
 * strip first drops pages that lost their content, then counts the time, lets the slide settle the
 * row and, once the delay has passed, starts the next slide. Adding or removing pages ends in a
 * restart, which puts the row, the timer and the direction back to the start. Scroll positions are
 * fractions of the row, so page i of n lies at i / (n - 1).
 */
#include "widgets/OfferStrip.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiMoves.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::Axis;
using Engine::SceneObject;

// --- OfferSlide

void OfferSlide::Start(Engine::ScrollView& row, int index, int count) {
    constexpr float seconds = 1 / 1.5f;
    row.Stop();
    tween.Kill();
    // With 5 pages, index 2 gives 2 / 4 = 0.5. A count of 1 would divide by zero, so callers need
    // at least two pages.
    tween = Engine::ScrollTo(row, Axis::Horizontal, static_cast<float>(index) / static_cast<float>(count - 1), seconds)
                .SetEase(Engine::Ease::OutQuad)
                .SetUnscaled()
                .TieTo(row.Object());
    isUnfinished = true;
}

void OfferSlide::Update(Engine::ScrollView& row, int count) {
    if (!isUnfinished || tween || Engine::App().input.IsHeld()) return;
    // Waits until a throw is slower than half a viewport width per second.
    const bool isThrown = std::abs(row.Velocity().x) > row.Viewport().OwnRect().width / 2; // per second
    if (isThrown) return;
    // Cleared before Start(), which sets it again if the row still has to move.
    isUnfinished = false;
    // With 5 pages, 0.6 becomes 2.4, so the row goes on to page 2. The clamp covers positions
    // beyond the ends.
    const float position = row.Position(Axis::Horizontal) * static_cast<float>(count - 1);
    const int nearest = std::clamp(Base::Round(position), 0, std::max(0, count - 1));
    if (std::abs(position - static_cast<float>(nearest)) > 0.01f) Start(row, nearest, count);
}

void OfferSlide::Stop() {
    tween.Kill();
    isUnfinished = false;
}

// --- OfferStrip

void OfferStrip::Created() {
    scroll = Object().Get<Engine::ScrollView>();
    scroll->horizontal = true;
    scroll->vertical = false;
    auto& row = Engine::AddChild<Engine::RowLayout>(Object(), "Pages", {});
    row.SetChildAlign(Engine::Align::MiddleLeft);
    row.Object().Add<Engine::SizeFitter>().SetFit(Engine::SizeFitter::Fit::Preferred, Engine::SizeFitter::Fit::Free);
    Engine::RectTransform& content = row.Rectangle();
    content.SetAnchors({0, 0.5f}, {0, 0.5f});
    content.SetPivot({0, 0.5f});
    scroll->SetContent(&content);
    connections += scroll->Changed.Subscribe([this](auto) { ShowDots(); });
    connections += Engine::App().Resumed.Subscribe([this] {
        // Makes the wait count as over, so the next Update() slides on unless the input is held.
        if (slidesOnReturn) time = delayBeforeSlideAds;
    });
}

void OfferStrip::Clear() {
    for (const Page& page : pages)
        if (page.object) page.object->DestroyNow();
    pages.clear();
    Restart();
}

void OfferStrip::AddPage(const std::function<void(SceneObject&)>& fill, int order) {
    const auto pageTemplate = Engine::App().content.Load<SceneObject>("ui/OfferPage");
    if (!pageTemplate) return;
    Engine::RectTransform& rect = *Object().Rectangle();
    if (const auto* canvas = Object().GetAbove<Engine::Canvas>())
        rect.SetSize({canvas->Object().Rectangle()->Size().x, rect.Size().y});
    SceneObject& page = Engine::Copy(*pageTemplate, &scroll->Content()->Object());
    page.Rectangle()->SetSize(rect.Size());
    fill(page);
    if (page.ChildCount() == 0) return page.DestroyNow();
    // Equal orders keep the order of adding: with orders 1 and 3 present, another 1 gets index 1,
    // between them.
    page.SetSiblingIndex(std::ranges::count_if(pages, [=](const Page& other) { return other.order <= order; }));
    pages.push_back({&page, order});
    Restart();
}

void OfferStrip::Restart() {
    slide.Stop();
    scroll->Stop();
    scroll->Content()->SetAnchoredPosition({});
    time = 0;
    next = step = 1;
    ShowDots();
}

void OfferStrip::ShowDots() {
    if (!dots && PageCount() > 1)
        if (const auto row = Engine::App().content.Load<SceneObject>("ui/OfferDots"))
            dots = &Engine::Copy(*row, &Object());
    if (!dots) return;
    const float position = std::abs(scroll->Position(Axis::Horizontal));
    if (PageCount() == 3 && std::abs(0.5f - position) < 0.01f) scroll->Stop(); // stops at the middle page
    // A whole number, so the exact comparison with the index of each dot works.
    const float currentPage = std::nearbyint(position * static_cast<float>(PageCount() - 1));
    dots->SetActive(PageCount() > 1);
    for (std::size_t i = 0; i < dots->ChildCount(); ++i) {
        dots->Child(i).SetActive(i < pages.size());
        Engine::PartOf<Engine::Image>(dots->Child(i)).SetAlpha(static_cast<float>(i) == currentPage ? 1 : 0.4f);
    }
}

void OfferStrip::Update() {
    // Must run before SlideOn(), which uses the object of a page without testing it.
    const auto removed = std::erase_if(pages, [](const Page& page) {
        const bool isEmpty = !page.object || page.object->ChildCount() == 0; // offers leave their page when bought
        if (isEmpty && page.object) page.object->DestroyNow();
        return isEmpty;
    });
    if (removed > 0) Restart();
    time += Engine::App().clock.Delta();
    if (Engine::App().input.IsHeld()) time = 0; // an offer must not slip away from the finger
    slide.Update(*scroll, PageCount());
    if (time >= delayBeforeSlideAds && PageCount() > 1) SlideOn();
}

void OfferStrip::SlideOn() {
    // `next` counts in the order of adding, but the row is sorted by `order`, so the place comes
    // from the sibling index.
    const std::size_t index = pages[static_cast<std::size_t>(next)].object->SiblingIndex();
    slide.Start(*scroll, static_cast<int>(index), PageCount());
    // Turns round at the ends: three pages give 1, 2, 1, 0, 1. With a single page, `next` would
    // leave the range.
    if (next + step < 0 || next + step >= PageCount()) step = -step;
    next += step;
    time = 0;
}

} // namespace Dodi
