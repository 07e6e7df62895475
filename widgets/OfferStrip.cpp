#include "widgets/OfferStrip.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

namespace {
constexpr float PageWidth = 1125, Speed = 9; // units of the canvas, and shares of the way a second
}

void OfferStrip::Created() {
    // A returning player sees something new.
    connections += Engine::App().Resumed.Subscribe([this] { time = delayBeforeSlideAds; });
}

void OfferStrip::Clear() {
    while (Object().ChildCount() > 0) Object().Child(0).DestroyNow();
    pages.clear();
    dots = nullptr;
    chosen = 0;
    step = 1;
    place = time = 0;
}

void OfferStrip::AddPage(const std::function<void(Engine::SceneObject&)>& fill, int place) {
    const auto original = Engine::App().content.Load<Engine::SceneObject>("ui/OfferPage");
    if (!original) return;
    Engine::SceneObject& page = Engine::Copy(*original, &Object());
    fill(page);
    if (page.ChildCount() == 0) return page.DestroyNow();
    pages.insert(std::ranges::upper_bound(pages, place, {}, &Page::place), {&page, place});
    for (const Page& one : pages) one.object->SetActive(&one == &pages.front());
    ShowDots();
}

void OfferStrip::ShowDots() {
    if (!dots && pages.size() > 1)
        if (const auto row = Engine::App().content.Load<Engine::SceneObject>("ui/OfferDots"))
            dots = &Engine::Copy(*row, &Object());
    if (!dots) return;
    dots->SetActive(pages.size() > 1);
    for (std::size_t i = 0; i < dots->ChildCount(); ++i) {
        dots->Child(i).SetActive(i < pages.size());
        dots->Child(i).Get<Engine::Image>()->SetAlpha(static_cast<int>(i) == chosen ? 1 : 0.4f);
    }
}

void OfferStrip::MoveOn() {
    if (chosen + step < 0 || chosen + step >= PageCount()) step = -step;
    chosen += step;
}

void OfferStrip::Update() {
    std::erase_if(pages, [](const Page& page) {
        const bool isEmpty = !page.object || page.object->ChildCount() == 0; // what was bought has left its page
        if (isEmpty && page.object) page.object->DestroyNow();
        return isEmpty;
    });
    const int count = PageCount();
    chosen = std::clamp(chosen, 0, std::max(count - 1, 0));
    const float seconds = Engine::App().clock.Delta();
    time = isDragged ? 0 : time + seconds;
    if (time >= delayBeforeSlideAds && count > 1) time = 0, MoveOn();
    if (!isDragged) place += (static_cast<float>(chosen) - place) * std::min(seconds * Speed, 1.0f);
    for (int i = 0; i < count; ++i) {
        Engine::SceneObject& page = *pages[static_cast<std::size_t>(i)].object;
        const float aside = static_cast<float>(i) - place;
        page.SetActive(std::abs(aside) < 0.98f);
        page.Rectangle()->SetAnchoredPosition({aside * PageWidth, page.Rectangle()->AnchoredPosition().y});
    }
    ShowDots();
}

void OfferStrip::OnBeginDrag(Engine::PointerEvent& /*event*/) { isDragged = PageCount() > 1; }

void OfferStrip::OnDrag(Engine::PointerEvent& event) {
    if (!isDragged) return;
    place -= event.way.x / Engine::App().screen.Size().x;
    place = std::clamp(place, -0.3f, static_cast<float>(PageCount()) - 0.7f);
}

void OfferStrip::OnEndDrag(Engine::PointerEvent& /*event*/) {
    if (!std::exchange(isDragged, false)) return;
    constexpr float enough = 0.15f; // of a page
    const float way = place - static_cast<float>(chosen);
    if (std::abs(way) > enough) chosen = std::clamp(chosen + (way > 0 ? 1 : -1), 0, PageCount() - 1);
}

} // namespace Dodi
