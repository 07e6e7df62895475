#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "ui/frames/FrameManager.h"

#include <map>

namespace Engine {
class Button;
}

namespace Dodi {

class SimpleWindowAnimation;

/// Explains an event with pictures that pop up one after the other. When all are visible, a touch anywhere closes the
/// window.
class InstructionWindow final : public BaseFrame {
public:
    struct Instruction {
        std::function<void()> action = {};              // of the action button, which is hidden if this is null
        std::map<std::string, std::string> values = {}; // parameters of the texts, by name
        std::function<void()> closed = {};              // called once the window has closed for good
        ShowingQueueType queueType = ShowingQueueType::ReplaceServed;
    };
    /// Opens the window `name` as a popup, above all other windows.
    static void Open(UiManager& ui, const std::string& name, Instruction instruction);
    static void Open(UiManager& ui, const std::string& name) { Open(ui, name, {}); }

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    Engine::Ref<SimpleWindowAnimation> appearance;
    Engine::Ref<Engine::Button> clickArea, actionButton;
    /// What the back button does: nothing, closes this window, or goes to the frame below.
    enum class BackButton : std::uint8_t { Nobody, This, WhatLiesBelow } backButton = BackButton::Nobody;
    friend ENUM_NAMES(BackButton, Nobody, This, WhatLiesBelow);
    std::string soundInfo;    // played in addition to the sound of the frame
    bool leaps = false;       // the whole window pops up, too
    Engine::Tween touchDelay; // ends when all pictures are visible
    std::function<void()> action;
};

/// Button that opens an InstructionWindow.
class InstructionButton final : public Engine::Component {
public:
    std::string Window;
    std::map<std::string, std::string> Values; // parameters of the window's texts

    void Describe(Base::Fields& f) override { f("window", Window); }

protected:
    void Created() override;

private:
    Base::Connection click;
};

} // namespace Dodi
