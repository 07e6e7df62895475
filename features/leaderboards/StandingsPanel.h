#pragma once

#include "app/time/Pace.h"
#include "base/Signal.h"
#include "features/leaderboards/LeaderboardList.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Sprite;
} // namespace Engine

namespace Dodi {

/// What a competition says below the windows before and after a level: its first places, where the player's own is
/// always among them, or that he is invited.
class StandingsPanel final : public Engine::Component {
public:
    struct Content {
        LeaderboardList::Players players; // all of them; none: he is invited
        int goal = 0;                     // in races everybody has so many points to win
        int lines = 0;                    // at most; 0: as many as there is room for
        std::string time, title;          // the second one where there is a place for it
        std::string invitation, chest;    // what is said to him, and what waits for him in place of the picture
        const char* button = "";          // a term; none where he can do nothing
        bool leadsOn = true;              // a touch does something, if anybody listens
    };
    Base::Signal<> Clicked;
    /// Raised twice a second for as long as the player sees it: what is there to say now?
    Base::Signal<Content&> Refreshing;

    /// Slides in. Null when there is no such panel: the window does without.
    static constexpr const char* UsualLook = "features/leaderboards/Panel";
    static StandingsPanel* Add(Engine::SceneObject& place, const std::string& picture,
                               const std::string& look = UsualLook);
    /// At once; otherwise it comes to that by itself.
    void Refresh();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Show(const Content& content);
    void ShowFinishLine(const Content& content) const;
    std::vector<LeaderboardPlayerInfoControl*> Rows() const;

    Engine::Ref<Engine::Image> picture;
    Engine::Ref<Engine::SceneObject> table, invitation, finishLine; // the last one where there is a goal
    Engine::Ref<Engine::Text> time, invitationText, buttonText, title;
    Engine::Ref<Engine::Button> panelButton, invitationButton;
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> slots; // of several layouts those of the one that is there
    float appearDuration = 0.25f, punchTime = 0.3f, punchElastic = 1;
    std::int32_t punchVibro = 10;
    Base::Curve moveEase = EaseCurve("OutSine"), punchEase = EaseCurve("InExpo");
    Base::Vector3 punchVector{0, 40, 0}; // how far it swings
    std::shared_ptr<Engine::Sprite> ownPicture;
    Pace updates{0.5};
    int ownPlace = 0; // as the player has last seen it
};

} // namespace Dodi
