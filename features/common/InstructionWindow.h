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

/// Explains an event by pictures that pop up one after the other. When all are there, a touch anywhere closes it.
class InstructionWindow final : public BaseFrame {
public:
    struct Instruction {
        std::function<void()> action = {};              // there is a button for it
        std::map<std::string, std::string> values = {}; // stand in the texts by their names
        std::function<void()> closed = {};              // told once, when it will not come back
        ShowingQueueType queueType = ShowingQueueType::ReplaceServed;
    };
    /// Over whatever is shown.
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
    /// Who heeds the back button: most let it end here.
    enum class BackButton : std::uint8_t { Nobody, This, WhatLiesBelow } backButton = BackButton::Nobody;
    friend ENUM_NAMES(BackButton, Nobody, This, WhatLiesBelow);
    std::string soundInfo; // besides that of the frame
    bool leaps = false;    // as a whole, when it comes
    Engine::Tween ready;   // when all of it has come
    std::function<void()> action;
};

/// A button that opens one.
class InstructionButton final : public Engine::Component {
public:
    std::string Window;
    std::map<std::string, std::string> Values; // in its texts

    void Describe(Base::Fields& f) override { f("window", Window); }

protected:
    void Created() override;

private:
    Base::Connection click;
};

} // namespace Dodi
