/*
 * Announces changes of the season by a signal, and lets looks trade their sprite and color with
 * the image or renderer on their object. A trade keeps what was shown before, so that another one
 * can bring it back.
 */
#include "ui/widgets/Season.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

#include <utility>

namespace Dodi {

void Season::SetWinter(bool value) {
    // The flag is already new when Changed is raised, so subscribers can read it. Setting the same
    // value again raises nothing.
    if (std::exchange(isWinter, value) != value) Changed.Raise();
}

void WinterLook::Describe(Base::Fields& f) { FIELDS(f, sprite, color); }

void WinterLook::Enabled() {
    change = Engine::App().The<Season>().Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

/// What it has and what it had change places.
void WinterLook::Refresh() {
    if (std::exchange(isShown, Engine::App().The<Season>().IsWinter()) == isShown) return;
    if (auto* image = Object().Get<Engine::Image>()) {
        if (sprite) {
            auto before = image->GetSprite();
            image->SetSprite(std::exchange(sprite, std::move(before)));
        }
        if (color) {
            const Base::Color before = image->GetColor();
            image->SetColor(std::exchange(*color, before));
        }
    }
    if (auto* renderer = Object().Get<Engine::SpriteRenderer>(); renderer && sprite)
        std::swap(renderer->sprite, sprite);
}

} // namespace Dodi
