/*
 * Gives a text its gradient and its material, loaded by name, and sets its colour back to the
 * default one.
 */
#include "ui/widgets/TextStyle.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/text/Text.h"

namespace Dodi {

void TextStyle::ApplyTo(Engine::Text& text) const {
    text.SetColor(Base::Color());
    text.SetGradient(top, bottom);
    text.SetMaterial(Engine::App().content.Load<Engine::Material>(material));
}

} // namespace Dodi
