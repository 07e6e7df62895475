/*
 * Implements the life of a single frame, driven by FrameLayer: Initialize() runs once after
 * loading, then SetShown() switches between shown and hidden. Each switch informs the frame root
 * above, then the handlers below, and last the frame itself.
 */
#include "ui/frames/BaseFrame.h"

#include "engine/app/Log.h"
#include "engine/motion/Tween.h"
#include "engine/scene/ComponentErrors.h"
#include "engine/ui/Button.h"
#include "ui/frames/FrameRoots.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void BaseFrame::Describe(Base::Fields& f) {
    FIELDS(f, soundType, customSoundName);
    f("closeButton", closeButton, {.child = "Panel/closeButton"});
}

std::function<void()> BaseFrame::OnCloseRequestedByBackButton() {
    if (!closeButton) return nullptr;
    return [this] { ui->HideActiveFrame(*this); };
}

bool BaseFrame::IsActive() const { return Object().IsActive() && Object().Get<Engine::Canvas>()->IsEnabled(); }

void BaseFrame::Initialize(UiManager& manager, std::string name) {
    ui = &manager;
    type = std::move(name);
    bool isDescribed = false;
    // Runs Describe() with a visitor that only compares addresses. A derived class that overrides
    // Describe() without calling the base never presents closeButton, so the flag stays false.
    Base::FieldVisitor findButton([&](auto&&, void* field, auto&&...) { isDescribed |= field == &closeButton; });
    Describe(findButton);
    if (!isDescribed) // the button would do nothing
        Engine::Log::Error("Describe() of " + type + " doesn't call BaseFrame::Describe()");
    if (auto* const root = UIFrameRoot::Above(*this)) root->OnChildUiItemStateChanged(*this, IsActive());
    try {
        OnInitialize();
    } catch (...) { // the player must still be able to close the frame
        Engine::LogException(*this, "OnInitialize");
    }
    // This has to follow OnInitialize(): a handler subscribed there replaces the default one, and
    // a click would otherwise run both.
    if (!closeButton || closeButton->Clicked.HasHandlers()) return;
    connections += closeButton->Clicked.Subscribe([this] {
        if (const auto close = OnCloseRequestedByBackButton()) close();
    });
}

void BaseFrame::SetShown(bool isShown, DisableTypes disableType, Entrance entrance) {
    if (IsActive() == isShown) return;
    // Showing switches on both canvas and object, whichever of them the last hide switched off.
    // Hiding switches off just one, which is enough for IsActive() to return false.
    if (isShown || disableType == DisableTypes::Canvas) Object().Get<Engine::Canvas>()->SetEnabled(isShown);
    if (isShown || disableType != DisableTypes::Canvas) Object().SetActive(isShown);
    if (auto* const root = UIFrameRoot::Above(*this)) root->OnChildUiItemStateChanged(*this, isShown);
    // Inactive objects are included because a hide may just have deactivated the whole frame.
    for (auto* handler : Object().GetAllBelow<IActiveChangeHandler>(Engine::Inactive::Too))
        handler->ActiveChangeHandle(isShown);
    if (entrance == Entrance::Silent) return;
    if (!isShown) {
        OnHide();
        OnHidden.Raise();
        return;
    }
    if (entrance == Entrance::New) PlayEntranceSound();
    // PlayEntranceSound() checks IsActive() again when the delayed call runs, so a frame hidden in
    // the meantime stays silent.
    if (entrance == Entrance::Back) // the frame may be hidden again at once
        Engine::CallAfter(0, *this, [this] { PlayEntranceSound(); }).SetUnscaled();
    OnShow();
}

void BaseFrame::PlayEntranceSound() const {
    const std::string& sound = soundType == FrameSoundTypes::Popup ? ui->Config->popupSoundName : customSoundName;
    if (IsActive() && soundType != FrameSoundTypes::None && !sound.empty()) ui->SoundManager().Play(sound);
}

} // namespace Dodi
