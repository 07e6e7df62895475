#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"

namespace QuonMinigames {

/// Text that is shown over the game, with its look and its times.
struct AnnouncerData {
    /// Edge or middle of the screen from which `textPlacement` counts. None = the text keeps the anchors of its
    /// template.
    enum class PlacementType : std::uint8_t { None, Top, Bottom, Middle };
    friend ENUM_NAMES(PlacementType, None, Top, Bottom, Middle);

    std::vector<std::string> texts; // one of them is shown; keys, or the texts themselves
    int textSize = 60;
    Base::Color color = Base::Color::Black;
    PlacementType placementType = PlacementType::None;
    Base::Vector3 textPlacement;                                        // relative to `placementType`
    float stayTime = 1, inTime = 0.3f, outTime = 0.3f, appearDelay = 0; // seconds

    void Describe(Base::Fields& f) {
        FIELDS(f, texts, textSize, color, placementType, textPlacement, stayTime, inTime, outTime, appearDelay);
    }
};

/// Text that fades in, stays for a while and fades out. With a button or a callback it stays until the button is
/// clicked. With an `appearDelay` longer than `inTime` it appears without fading in. If the click comes later than
/// `outTime`, it disappears without fading out.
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
    void SetState(State next);

    AnnouncerData settings;
    State state = State::None;
    float currentTime = 0;
    std::function<void()> callback;
    Engine::Ref<Engine::Text> text, tapToContinueText;
    Engine::Ref<Engine::Button> button;
};

/// Shows texts over a craft, and an effect for success.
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
