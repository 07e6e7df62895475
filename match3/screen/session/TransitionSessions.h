#pragma once

#include "engine/scene/Component.h"
#include "match3/session/Session.h"

namespace Puzzle::Match3 {

class Match3Service;

/// Cover that hides the screen between the levels and what is around them.
class Match3TransitionPanel final : public Engine::Component {
public:
    float delay = 0.5f; // seconds that the cover stays before the next step

    void Describe(Base::Fields& f) override { f("delay", delay); }
};

/// Base class of sessions that show a cover for a moment and then do the next step.
class TransitionSession : public Engine::Component, public IMatch3Session {
public:
    void Init(Match3Service& newService) { service = &newService; }

    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

protected:
    void Update() override;
    virtual const char* PanelTemplate() const = 0;
    virtual void LaunchNext(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data) = 0;

private:
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<IMatch3SessionData> data;
    Engine::Ref<Match3TransitionPanel> panel;
    float delay = 0;
};

class Match3TransitionInSession final : public TransitionSession {
    const char* PanelTemplate() const override { return "match3/InTransitionPanel"; }
    void LaunchNext(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data) override;
};

class Match3TransitionOutSession final : public TransitionSession {
    const char* PanelTemplate() const override { return "match3/OutTransitionPanel"; }
    void LaunchNext(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data) override;
};

} // namespace Puzzle::Match3
