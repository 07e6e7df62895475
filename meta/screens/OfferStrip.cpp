/*
 * Shows one child page at a time and moves on to the next after a pause. The children of this
 * object are the only list of pages; AddPage and Clear change it, and Update reads it anew each
 * frame.
 */
#include "meta/screens/OfferStrip.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Dodi {

void OfferStrip::Clear() const {
    while (Object().ChildCount() > 0) Object().Child(0).DestroyNow();
}

void OfferStrip::AddPage(const std::function<void(Engine::SceneObject&)>& fill) const {
    const auto original = Engine::App().content.Load<Engine::SceneObject>("ui/OfferPage");
    if (!original) return;
    Engine::SceneObject& page = Engine::Copy(*original, &Object());
    fill(page);
    // The count includes the new page, so only the first one starts out visible.
    if (page.ChildCount() == 0)
        page.DestroyNow();
    else
        page.SetActive(Object().ChildCount() == 1);
}

void OfferStrip::Update() {
    constexpr float pause = 5, slide = 0.3f, width = 1125;
    // What was bought has left its page.
    const auto& pages = Object().Children();
    // Destroying a page changes the list, so the loop ends there and one page goes per frame.
    for (const auto& page : pages)
        if (page->ChildCount() == 0) return page->DestroyNow();
    const auto shown = std::ranges::find_if(pages, [](auto& page) { return page->IsActive(); });
    time += Engine::App().clock.Delta();
    if (pages.empty() || (shown != pages.end() && (pages.size() == 1 || time < pause))) return;
    time = 0;
    // Wraps around: after the last of 3 pages, 3 % 3 = 0.
    const std::size_t next = shown == pages.end() ? 0 : static_cast<std::size_t>(shown - pages.begin() + 1);
    if (shown != pages.end()) (*shown)->SetActive(false);
    Engine::SceneObject& page = *pages[next % pages.size()];
    page.SetActive(true);
    page.SetLocalPosition({width, page.LocalPosition().y, 0});
    Engine::MoveLocalAxisTo(page, 0, 0, slide).SetEase(Engine::Ease::OutQuad).TieTo(page);
}

} // namespace Dodi
