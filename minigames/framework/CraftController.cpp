/*
 * Runs a craft as a sequence of steps, with its music, ambient loop and chimes, and stages its
 * finale. Clicks on the panel go to the current step, except for the close button, which is
 * handled here. Begin() has to come first, because loading a step uses the flow that it creates.
 * The finale combines clip, sparkles, sounds and praise, and calls back when both its minimum time
 * and the praise are over.
 */
#include "minigames/framework/CraftController.h"

#include "engine/app/Application.h"
#include "engine/motion/Animations.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>

namespace QuonMinigames {

void CraftController::Begin(std::string_view newMusic) {
    flow = std::make_unique<GameFlow>(GetMinigame());
    music = GetMinigame().Services().PlayMusic(newMusic);
}

void CraftController::LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings) {
    // Copied now, because the flow ends this step before OnStepEntered() runs. It stays empty for
    // the first step, which is therefore not reported.
    const std::string from = CurrentState() ? CurrentState()->StateName() : "";
    // The chimes stop only when the flow creates the next step, so they ring on until then.
    const auto makeNext = [this, make = std::move(make)]() -> GameplayStateBase& {
        GetMinigame().Services().Stop(chimes);
        return make();
    };
    flow->LoadState(makeNext, std::move(settings), [this, from] { OnStepEntered(from); });
}

void CraftController::OnStepEntered(const std::string& from) {
    if (!from.empty()) GetMinigame().Analytics().OnSceneChanged(from, CurrentState()->StateName());
}

void CraftController::PlayAmbient(std::string_view sound) {
    // Asking for the same sound again must not restart its loop.
    if (ambientName == sound) return;
    // Silence still gets through, as OnBeforeClose() needs it while the craft is closing.
    if (!sound.empty() && GetMinigame().IsGoingToClose()) return; // the scene outlives the craft for a while
    ambientName = sound;
    GetMinigame().Services().Stop(ambient);
    ambient = GetMinigame().Services().Play(sound, true);
}

void CraftController::RingChimes(Engine::Component& step) {
    // The delay is tied to the step, but the callback uses the controller, which may be gone by
    // then; hence the reference that is checked.
    Engine::CallAfter(GetMinigame().Config().chimesLoopDelay, step, [self = Engine::Ref(this)] {
        if (!self || self->GetMinigame().IsGoingToClose()) return;
        const Minigame& minigame = self->GetMinigame();
        self->chimes = minigame.Services().Play(minigame.Config().chimesLoop, true);
    });
}

void CraftController::OnClosing() { GetMinigame().Services().Stop(chimes); }

void CraftController::OnBeforeClose() {
    OnClosing();
    if (GameplayStateBase* state = CurrentState()) state->CloseImmediately(); // it may still start a sound
    PlayAmbient("");
    GetMinigame().Services().Stop(music);
}

void CraftController::OnMainPanelEvent(const MainPanelEvent& event) {
    // The close button is no matter of the steps: whatever state they are in, the player can leave.
    if (GetMinigame().IsGoingToClose()) return;
    if (event.EventType == MainPanelEvent::TypeOfEvent::ButtonClose_Click) return GetMinigame().Close();
    // Without a current step, or if the step doesn't accept this type of event, the click is
    // dropped.
    if (auto* state = CurrentState(); state && state->Receives(event.EventType)) state->OnUIEvent(event);
}

void PlayClip(Engine::SceneObject& object, const std::string& name, std::shared_ptr<const Engine::Clip> clip) {
    auto& player = object.GetOrAdd<Engine::ClipPlayer>();
    player.Add(name, std::move(clip));
    player.Play(name);
}

void RewindClip(Engine::SceneObject& object) {
    if (auto* player = object.Get<Engine::ClipPlayer>()) player->Rewind();
}

// Needs `minigame`, which Begin() sets. The custom effect takes the position and parent of the
// craft's own sparkles; these play instead if there is no custom one or it can't be copied.
void Finale::PlaySparkles(CraftController& craft) {
    if (!minigame->Config().UseVfx) return;
    const Engine::SceneObject& defaultSparkles = craft.sparkles->Object();
    auto* effect = CopyOfTemplate<Engine::ParticleEffect>(minigame->Environment().customVFX, *defaultSparkles.Parent());
    if (!effect) return craft.sparkles->Play();
    customEffect = &effect->Object();
    customEffect->SetLocalPosition(defaultSparkles.LocalPosition());
    effect->Play();
}

// Static, so that a step can start the sounds before its finale. It then sets `hasBegun`, or
// Begin() would play them a second time.
void Finale::PlaySounds(CraftController& craft, Engine::Component& step, bool keepsAmbient) {
    if (!keepsAmbient) craft.PlayAmbient("");
    craft.GetMinigame().PlayFinalSounds();
    craft.RingChimes(step);
}

void Finale::Begin(CraftController& craft, const Settings& settings, std::function<void()> onSeen) {
    minigame = &craft.GetMinigame();
    if (!settings.hasBegun) PlaySounds(craft, *this, settings.keepsAmbient);
    // Hides all buttons, unless the config of the step shows some.
    if (craft.CurrentState()->Settings().OnEnterStateUiPreset == MainPanel::Preset::None)
        minigame->Panel().ApplyPreset(MainPanel::Preset::HideAll);
    // Comes after the preset, so the apply button is hidden even in a step whose config shows
    // buttons.
    minigame->Panel().ShowApply(false);
    minigame->Panel().ShowSettings(false);
    if (settings.object && !settings.hasBegun) MultistateItemBase::SwitchToFinalScene(*settings.object);
    float seconds = settings.seconds, untilSparkles = 0;
    if (settings.clip && settings.object) {
        PlayClip(*settings.object, "final", settings.clip);
        // The clip is never cut short: with `seconds` = 3 and a clip of 5 seconds, the finale
        // lasts at least 5.
        seconds = std::max(seconds, settings.clip->length);
        if (settings.sparklesAtEnd) untilSparkles = settings.clip->length;
    }
    Engine::CallAfter(untilSparkles, *this, [this, craft = Engine::Ref(&craft)] {
        if (craft) PlaySparkles(*craft);
    });
    // The routine goes on after Begin() has returned, so it takes copies of what it needs from
    // `settings`.
    StartRoutine([this, seconds, afterPraise = settings.afterPraise, isAvailable = settings.isCompletionAvailable,
                  onSeen = std::move(onSeen)]() -> Engine::Routine {
        const auto& clock = Engine::App().clock;
        // Counted from the beginning, so time spent waiting for completion or praise is part of
        // the minimum.
        double endTime = clock.Now() + seconds;
        if (isAvailable && !isAvailable()) {
            minigame->Panel().buttonClose->Show(); // the player may leave instead of waiting
            co_await Engine::Until(isAvailable);
            minigame->Panel().buttonClose->Hide();
        }
        // The panel may call back after the finale has been destroyed, so the callback checks its
        // reference. It only sets a flag, for which the routine waits.
        minigame->Panel().PlayComplete([self = Engine::Ref(this)] {
            if (self) self->isPraised = true;
        });
        co_await Engine::Until([this] { return isPraised; });
        // With an end at second 5 and `afterPraise` = 3, praise that ends at second 4 moves the
        // end to 7, while praise that ends at second 1 leaves it at 5.
        endTime = std::max(endTime, clock.Now() + afterPraise);
        co_await Engine::Until([endTime, &clock] { return clock.Now() >= endTime; });
        onSeen();
    });
}

void Finale::Destroyed() {
    // The copy was placed under the parent of the craft's sparkles, so it could outlast the finale
    // if it were not removed here.
    if (customEffect) customEffect->Destroy();
    // `minigame` is null if Begin() was never called. Otherwise this brings back the settings
    // button that Begin() has hidden.
    if (minigame && !minigame->IsGoingToClose()) minigame->Panel().ShowSettings(true); // the player goes back to work
}

} // namespace QuonMinigames
