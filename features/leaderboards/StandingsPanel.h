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

enum class LevelWindow;

/// What a competition says below the windows before and after a level: its first places, where the player's own is
/// always among them, or that he is invited.
class StandingsPanel final : public Engine::Component {
public:
    struct Content {
        LeaderboardList::Players players; // all of them; none: he is invited
        int goal = 0;                     // in races everybody has so many points to win
        int variant = 0;                  // of its looks, where it has several
        int lines = 0;                    // at most; 0: as many as there is room for
        std::string time, title;          // the second one where there is a place for it
        std::string invitation, chest;    // what is said to him, and what waits for him in place of the picture
        const char* button = "";          // a term; none where he can do nothing
        bool leadsOn = true;              // a touch does something, if anybody listens
    };
    Base::Signal<> Clicked;

    static constexpr const char* UsualLook = "features/leaderboards/Panel";
    /// Slides in, and asks `tell` at once and then twice a second what there is to say, for as long as the player sees
    /// it and somebody has the connections. Before a level a touch leads on. Where there is no such look, the window
    /// does without.
    static Base::Connections Add(LevelWindow window, Engine::SceneObject& place, const std::string& picture,
                                 const std::string& look, std::function<void(Content&)> tell,
                                 std::function<void()> leadOn);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Refresh();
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
    Base::Signal<Content&> refreshing;
    std::shared_ptr<Engine::Sprite> ownPicture;
    Pace updates{0.5};
    int ownPlace = 0; // as the player has last seen it
};

} // namespace Dodi
