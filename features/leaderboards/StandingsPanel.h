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

/// Panel of a competition in the windows before and after a level. Shows the first places and the player's own one, or
/// invites the player.
class StandingsPanel final : public Engine::Component {
public:
    struct Content {
        LeaderboardList::Players players; // at least the first rows, and the player; empty = invites the player
        int goal = 0;                     // points that win a race; 0 = none
        int variant = 0;                  // look of the panel, if it has several
        int lines = 0;                    // maximum; 0 = as many as there is room for
        std::string time, title;          // only some looks have a title
        std::string invitation;           // text that is shown without players
        std::string chestPicture;         // sprite that replaces the picture of the competition; empty = none
        const char* button = "";          // key of its text; empty = no button
        bool isClickable = true;          // the whole panel can be touched, not only its button
    };
    Base::Signal<> Clicked;

    static constexpr const char* DefaultTemplate = "features/leaderboards/Panel";
    /// Adds a panel to a window. `fill` is called at once, and then twice a second until the returned connections end.
    /// Before a level, a touch calls `onPressed`. Does nothing if there is no template `panelTemplate`.
    static Base::Connections Add(LevelWindow window, Engine::SceneObject& parent, const std::string& icon,
                                 const std::string& panelTemplate, std::function<void(Content&)> fill,
                                 std::function<void()> onPressed);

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
    Engine::Ref<Engine::SceneObject> table, invitation, finishLine; // finishLine may be missing
    Engine::Ref<Engine::Text> time, invitationText, buttonText, title;
    Engine::Ref<Engine::Button> panelButton, invitationButton;
    std::vector<Engine::Ref<LeaderboardPlayerInfoControl>> slots; // rows of all layouts, of which one is active
    float appearDuration = 0.25f, punchTime = 0.3f, punchElastic = 1;
    std::int32_t punchVibro = 10;
    Base::Curve moveEase = EaseCurve("OutSine"), punchEase = EaseCurve("InExpo");
    Base::Vector3 punchVector{0, 40, 0}; // how far the panel swings
    Base::Signal<Content&> refreshing;
    std::shared_ptr<Engine::Sprite> defaultPicture;
    Pace updates{0.5};
    int shownPlayerPlace = 0; // 0 = not shown yet
};

} // namespace Dodi
