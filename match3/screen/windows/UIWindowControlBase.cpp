#include "match3/screen/windows/UIWindowControlBase.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiMoves.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/session/Localization.h"

#include <algorithm>

namespace Puzzle::Match3 {

/// What a window has darkened becomes bright little by little, so that nothing flashes when another one takes its place.
static void LeaveDarkness(const Engine::SceneObject& window) {
    constexpr float Seconds = 0.2f; // in which the next one gets as dark: see the clip match3/WindowOpen
    const auto* dim = window.FindChild("Dim");
    const auto* image = dim ? dim->Get<Engine::Image>() : nullptr;
    if (!image || image->Alpha() <= 0 || !window.IsLive() || !window.Parent()) return;
    auto& darkness = Engine::AddChild<Engine::Image>(*window.Parent(), "Darkness", {});
    darkness.Rectangle().Stretch();
    darkness.SetColor(image->GetColor());
    darkness.takesTouches = false;
    if (window.Get<UIWindowSorter>()) darkness.Object().Add<UIWindowSorter>().SetOrder(0);
    const auto makeUpForRest = [&darkness, whole = image->Alpha()](float share) {
        darkness.SetAlpha(1 - (1 - whole) / (1 - whole * share));
    };
    Engine::Over(Seconds, makeUpForRest)
        .SetEase(Engine::Ease::InOutSine)
        .TieTo(darkness.Object())
        .OnComplete([&darkness] { darkness.Object().Destroy(); });
}

void UIWindowControlBase::Init(IBrixMetaGame& newMetaGame, ILocalizationSource& newLocalization) {
    metaGame = &newMetaGame;
    localization = &newLocalization;
}

void UIWindowControlBase::Show() {
    Object().SetActive(true);
    SetState(UIWindowState::Visible);
}

void UIWindowControlBase::Destroy() {
    if (state == UIWindowState::Destroyed) return;
    LeaveDarkness(Object());
    Object().SetActive(false); // it would be seen once more
    Object().Destroy();
    SetState(UIWindowState::Destroyed);
}

void UIWindowControlBase::AnswerBackButton() {
    if (closeButton) closeButton->Press();
}

void UIWindowControlBase::Close() {
    LeaveDarkness(Object());
    Object().SetActive(false);
    SetState(UIWindowState::Constructed);
}

void UIWindowControlBase::SetState(UIWindowState newState) {
    state = newState;
    ChangeState.Raise(newState);
}

void UIWindowControlBase::SetSpacing(Engine::LineLayout& row, std::span<const float> spacings, std::size_t count) {
    if (count > 0 && !spacings.empty()) row.SetSpacing(spacings[std::min(count, spacings.size()) - 1]);
}

std::string UIWindowControlBase::GetText(std::string id) const { return localization->GetText({std::move(id)}); }

} // namespace Puzzle::Match3
