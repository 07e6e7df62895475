/*
 * Runs a popup that is filled from an Instruction. Open() gives the popup layer a function that
 * sets the text parameters, stores the action and shows or hides the action button. Both buttons
 * close the window through HideActiveFrame(), and OnShow() holds back the touch area until the
 * pictures have appeared.
 */
#include "features/common/InstructionWindow.h"

#include "engine/text/TermText.h"
#include "engine/ui/Button.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "widgets/Effects.h"

#include <utility>

namespace Dodi {

void InstructionWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, appearance, clickArea, actionButton, backButton, soundInfo, leaps);
}

void InstructionWindow::OnInitialize() {
    connections += clickArea->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    if (!actionButton) return;
    connections += actionButton->Clicked.Subscribe([this] {
        // Taking the action out first means that a second press finds null, so it runs at most
        // once per opening. The local copy also no longer depends on the window, which is closed
        // before the action runs.
        const auto chosenAction = std::exchange(action, nullptr);
        Ui().HideActiveFrame(*this);
        if (chosenAction) chosenAction();
    });
}

void InstructionWindow::OnShow() {
    if (!soundInfo.empty()) PlaySound(soundInfo);
    if (leaps) FrameAnimationTweener::PlayAppearAnimation(*this);
    clickArea->SetInteractable(false);
    // An old delay would make the touch area respond before the pictures of the new showing are
    // visible.
    touchDelay.Kill(); // may still run if the window was shown before
    touchDelay = Engine::CallAfter(appearance->Play(), *this, [this] { clickArea->SetInteractable(true); });
}

std::function<void()> InstructionWindow::OnCloseRequestedByBackButton() {
    // Null leaves the press to the frame below. For Nobody, a function is returned that does
    // nothing, so the press ends here.
    if (backButton == BackButton::WhatLiesBelow) return nullptr;
    return [this] {
        if (backButton == BackButton::This) Ui().HideActiveFrame(*this);
    };
}

void InstructionWindow::Open(UiManager& ui, const std::string& name, Instruction instruction) {
    const auto fill = [action = std::move(instruction.action), values = std::move(instruction.values)](auto* window) {
        if (!window) return;
        for (auto* text : window->Object().template GetAllBelow<Engine::TermText>())
            for (const auto& [parameter, value] : values) text->SetParameter(parameter, value);
        window->action = action;
        if (window->actionButton) window->actionButton->Object().SetActive(action != nullptr);
    };
    ui.Popups->Show<InstructionWindow>(name, instruction.queueType, fill, std::move(instruction.closed));
}

// Passes no action, so a window that has an action button hides it.
void InstructionButton::Created() {
    click = Object().Get<Engine::Button>()->Clicked.Subscribe([this] {
        InstructionWindow::Open(*UiManager::Instance(), Window,
                                {.values = Values, .queueType = ShowingQueueType::OutOfQueue});
    });
}

} // namespace Dodi
