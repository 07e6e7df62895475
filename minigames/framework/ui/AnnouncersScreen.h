#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"

namespace QuonMinigames {

/// What can be said over the game, and how.
struct AnnouncerData {
    /// At an edge of the screen or in its middle; otherwise the text stays where its template has it.
    enum class PlacementType : std::uint8_t { None, Top, Bottom, Middle };
    friend ENUM_NAMES(PlacementType, None, Top, Bottom, Middle);

    std::vector<std::string> texts; // one of them: a term, or the words themselves
    int textSize = 60;
    Base::Color color = Base::Color::Black;
    PlacementType placementType = PlacementType::None;
    Base::Vector3 textPlacement; // from there
    float stayTime = 1, inTime = 0.3f, outTime = 0.3f, appearDelay = 0;

    void Describe(Base::Fields& f) {
        FIELDS(f, texts, textSize, color, placementType, textPlacement, stayTime, inTime, outTime, appearDelay);
    }
};

/// Comes, is read and goes. With a button, or for somebody who waits for it, it stays until it is tapped. The time that
/// it has waited counts: a text that was late is there at once, and one that was read for long is gone at once.
class Announcer final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    void Init(const AnnouncerData& data, bool isTapToContinueNeeded, bool isButtonNeeded,
              std::function<void()> callback);

    void Describe(Base::Fields& f) override { FIELDS(f, text, tapToContinueText, button); }

protected:
    void Update() override;

private:
    enum class State : std::uint8_t { None, In, Stay, StayCallBack, Out, Wait };
    void GoOn(State next);

    AnnouncerData times;
    State state = State::None;
    float currentTime = 0;
    std::function<void()> callback;
    Engine::Ref<Engine::Text> text, tapToContinueText;
    Engine::Ref<Engine::Button> button;
};

/// Where they appear.
class AnnouncersScreen final : public Engine::Component {
public:
    void PlayAnnouncer(const AnnouncerData& data, bool isTapToContinueNeeded = false, bool isButtonNeeded = false,
                       std::function<void()> callback = {});
    void PlayTutorialAnnouncer(const AnnouncerData& data) { PlayAnnouncer(data); }
    void PlayWinAnnouncer() { PlayAnnouncer(winAnnouncer); }
    void PlayWinFx();

    void Describe(Base::Fields& f) override { FIELDS(f, announcerPrefab, winFx, winAnnouncer); }

private:
    Engine::Ref<Announcer> announcerPrefab;
    Engine::Ref<Engine::SceneObject> winFx;
    AnnouncerData winAnnouncer;
};

} // namespace QuonMinigames
