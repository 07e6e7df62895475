#pragma once

#include "base/Signal.h"
#include "features/leaderboards/LeaderboardList.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// What a competition says below the windows before and after a level: its first places, where the player's own is
/// always among them, or that he is invited.
class StandingsPanel final : public Engine::Component {
public:
    struct Content {
        LeaderboardList::Players players; // all of them; none: he is invited
        std::string time;
        const char *invitation = "", *button = ""; // terms
    };
    Base::Signal<> Clicked;
    /// Raised once a second for as long as the player sees it: what is there to say now?
    Base::Signal<Content&> Refreshing;

    /// Slides in.
    static StandingsPanel& Add(Engine::SceneObject& place, const char* picture);
    /// At once; otherwise it comes to that by itself.
    void Refresh();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Show(const Content& content);

    Engine::Ref<Engine::Image> picture;
    Engine::Ref<Engine::SceneObject> table, invitation;
    Engine::Ref<Engine::Text> time, invitationText, buttonText;
    Engine::Ref<Engine::Button> panelButton, invitationButton;
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> slots;
    double nextRefresh = 0;
    int ownPlace = 0; // as the player has last seen it
};

} // namespace Dodi
