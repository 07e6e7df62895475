/*
 * Copies effect templates onto scene objects for a few seconds, and joins a pulse, sparks and a
 * sound into one sign of arrival.
 */
#include "ui/widgets/Effects.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void PlayEffect(const std::string& effect, Engine::SceneObject& where) {
    constexpr float longest = 5; // seconds
    // A template that does not load shows nothing, and the caller is not told.
    if (const auto original = Engine::App().content.Load<Engine::SceneObject>(effect))
        Engine::Copy(*original, &where).DestroyAfter(longest);
}

void ShowArrival(Engine::SceneObject& where) {
    Puzzle::Match3::Pulse(where);
    PlayEffect("ui/Sparks", where);
    if (const auto* ui = UiManager::Instance()) ui->SoundManager().Play("HudStarEarn");
}

} // namespace Dodi
