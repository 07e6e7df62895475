/*
 * Keeps the state of a window in step with its scene object: showing, closing and destroying
 * change the object first and then report the new state. Init() must run before MetaGame() or
 * GetText() is used, as both dereference pointers set there.
 */
#include "match3/screen/windows/UIWindowControlBase.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "match3/session/Localization.h"

#include <algorithm>

namespace Puzzle::Match3 {

void UIWindowControlBase::Init(IBrixMetaGame& newMetaGame, ILocalizationSource& newLocalization) {
    metaGame = &newMetaGame;
    localization = &newLocalization;
}

void UIWindowControlBase::Show() {
    Object().SetActive(true);
    SetState(UIWindowState::Visible);
}

void UIWindowControlBase::Destroy() {
    // A second call must not raise the Destroyed state again.
    if (state == UIWindowState::Destroyed) return;
    Object().SetActive(false); // else it is drawn for one more frame
    Object().Destroy();
    SetState(UIWindowState::Destroyed);
}

void UIWindowControlBase::HandleBackButton() {
    if (closeButton) closeButton->Press();
}

void UIWindowControlBase::Close() {
    Object().SetActive(false);
    SetState(UIWindowState::Constructed);
}

void UIWindowControlBase::SetState(UIWindowState newState) {
    // Stored before the signal, so listeners that ask CurrentState() get the new value.
    state = newState;
    ChangeState.Raise(newState);
}

void UIWindowControlBase::Listen(Engine::Button& button, std::function<void()> onPressed) {
    connections += button.Clicked.Subscribe([this, onPressed = std::move(onPressed)] {
        if (!transition.Exists()) onPressed();
    });
}

void UIWindowControlBase::SetSpacing(Engine::LineLayout& row, std::span<const float> spacings, std::size_t count) {
    // With three spacings, a count of 2 uses index 1 and a count of 7 uses index 2. A count of 0
    // would wrap around in the subtraction.
    if (count > 0 && !spacings.empty()) row.SetSpacing(spacings[std::min(count, spacings.size()) - 1]);
}

std::string UIWindowControlBase::GetText(std::string id) const { return localization->GetText({std::move(id)}); }

} // namespace Puzzle::Match3
