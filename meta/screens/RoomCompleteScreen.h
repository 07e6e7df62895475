#pragma once

#include "engine/time/Routine.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class ScreenTitleLocalize;

/// Large words over a room that is done, or that opens. They rise out of sight by themselves.
class RoomCompleteScreen final : public BaseFrame {
public:
    /// Over all else.
    static void Show(UiManager& ui, const std::string& frameType, const std::string& term = {});
    /// A term; none: what the template says.
    void Play(const std::string& term = {});

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override { originalPosition = words->AnchoredPosition(); }
    void OnHide() override { StopRoutines(); }

private:
    Engine::Routine RiseAndLeave();

    Engine::Ref<Engine::RectTransform> words;
    Engine::Ref<ScreenTitleLocalize> wellDoneText;
    float particlesDuration = 2;
    Base::Vector2 originalPosition;
};

} // namespace Dodi
