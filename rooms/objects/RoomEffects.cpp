/*
 * Ties vibrations, particles and clips to the animations of room objects. RoomObjectEffect,
 * RoomObjectAnimation and RoomObjectSlotEffect subscribe to an AnimationModule and translate the
 * animation names they receive into playing or stopping. RoomEffect does the particle work for
 * RoomObjectEffect, and passes starts and stops on to an optional vibration. The subscriptions are
 * kept in members, so that they can be dropped or replaced when the component is disabled or the
 * slot gets another object.
 */
#include "rooms/objects/RoomEffects.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObjectSlot.h"

#include <algorithm>

namespace Dodi {

void RoomObjectVibroEffect::Describe(Base::Fields& f) {
    FIELDS(f, hapticsCount, pauseBetweenHaptic, startDelay, hapticType);
}

// With startDelay 0.5, pauseBetweenHaptic 0.2 and hapticsCount 3, the device vibrates 0.5, 0.7 and
// 0.9 seconds after the call. A count of 0 gives no vibration.
void RoomObjectVibroEffect::Play() {
    running.Start(this, [this]() -> Engine::Routine {
        co_await Engine::Seconds(startDelay);
        for (int i = 0; i < hapticsCount; ++i) {
            Engine::App().haptics.Play(hapticType);
            co_await Engine::Seconds(pauseBetweenHaptic);
        }
    });
}

// --- particles

void RoomEffect::Describe(Base::Fields& f) {
    FIELDS(f, effect, vibroEffect, isLockOverrideSortingOrder, effectsForFadout, isFadingIn, isFadingOut, fadeInTime,
           fadeOutTime);
}

void RoomEffect::CopiedFrom(const Component& original) {
    // A copy may be made from an effect whose orders have already been shifted. Taking over the
    // stored orders keeps SetSortingOrder() from reading the shifted ones as the template.
    templateOrders = static_cast<const RoomEffect&>(original).templateOrders;
}

void RoomEffect::SetSortingOrder(int order) {
    if (isLockOverrideSortingOrder || !effect) return;
    const auto particles = effect->Object().GetAllBelow<Engine::ParticleEffect>(Engine::Inactive::Too);
    // The orders are read once, before the first shift, so later calls replace the shift instead
    // of adding to it. With a template order of 3, the calls with 2 and then 5 end at 3 + 5 *
    // SortingOrderOffsetMultiplier.
    if (!templateOrders) {
        templateOrders.emplace();
        for (const auto* particle : particles) templateOrders->push_back(particle->Order());
    }
    // Orders are matched to particle effects by index, so the children must keep their sequence.
    // An effect beyond the stored list keeps its own order.
    for (std::size_t i = 0; i < std::min(particles.size(), templateOrders->size()); ++i)
        particles[i]->SetOrder((*templateOrders)[i] + order * VisualComponent::SortingOrderOffsetMultiplier);
}

void RoomEffect::PlayEffect() {
    if (!effect) return;
    effect->Play();
    if (vibroEffect) vibroEffect->Play();
    if (isFadingIn) Fade(0, 1, fadeInTime);
}

void RoomEffect::StopEffect() {
    if (!effect) return;
    effect->Stop();
    if (vibroEffect) vibroEffect->Stop();
    if (isFadingOut) Fade(1, 0, fadeOutTime);
}

void RoomEffect::StopEffectImmediately() {
    if (!effect) return;
    effect->StopAndClear();
    if (vibroEffect) vibroEffect->Stop();
}

void RoomEffect::Fade(float from, float to, float seconds) {
    // A fade that still runs would write its own alpha to the same particles, for example when the
    // effect is stopped during its fade-in.
    fade.Kill();
    fade = Engine::Animate([from] { return from; },
                           [this](float alpha) {
                               // The particles are fetched anew at each step, so those emitted
                               // during the fade are included. Only the effects in this list fade;
                               // `effect` itself must be listed too if it shall.
                               for (auto& particleEffect : effectsForFadout)
                                   if (particleEffect)
                                       for (Engine::Particle& particle : particleEffect->Particles())
                                           particle.color.a = alpha;
                           },
                           to, seconds)
               .SetEase(Engine::Ease::Linear)
               .TieTo(Object());
}

// --- effects that follow animations

void RoomObjectEffect::Describe(Base::Fields& f) {
    RoomEffect::Describe(f);
    FIELDS(f, animations, animationEventName, stopWhenDisappear, stopImmediatelyBeforePlay);
}

void RoomObjectEffect::Enabled() {
    auto* module = Object().GetAbove<AnimationModule>();
    // Without a listed animation or an event name nothing is subscribed, so `stopWhenDisappear`
    // alone has no effect.
    if (!module || (animations.empty() && animationEventName.empty())) return;
    animationEvents +=
        module->OnPlayAnimation.Subscribe([this](const std::string& name, int) { AnimationStarted(name); });
    animationEvents += module->OnEvent.Subscribe([this](const std::string&, const std::string& event) {
        if (!animationEventName.empty() && Base::EqualIgnoringCase(event, animationEventName)) PlayEffect();
    });
}

// The order of the cases matters. `stopImmediatelyBeforePlay` comes first and ignores animations
// that are not listed. Next, `stopWhenDisappear` wins over the list: a disappear animation that is
// also listed stops the effect. An appear animation clears old particles only if it is not listed
// itself.
void RoomObjectEffect::AnimationStarted(const std::string& name) {
    const bool isListed = std::ranges::count(animations, name) > 0;
    if (stopImmediatelyBeforePlay) {
        if (isListed)
            Engine::CallAfter(0, *this, [this] {
                StopEffectImmediately();
                PlayEffect();
            }).SetUnscaled();
    } else if (stopWhenDisappear &&
               (name == AnimationModule::DisappearAnimation || name == AnimationModule::DisappearSwitchAnimation)) {
        StopEffect();
    } else if (isListed) {
        PlayEffect();
    } else if (name == AnimationModule::AppearAnimation) {
        StopEffectImmediately();
    }
}

// --- clips

void RoomObjectAnimation::Describe(Base::Fields& f) {
    FIELDS(f, roomObject, roomObjectAnimation, appearClip, disappearClip, instantDisappearClip, delayBeforeAppear,
           delayTime);
}

void RoomObjectAnimation::Enabled() {
    // An assigned room object takes precedence; otherwise the nearest module above is followed.
    auto* module = roomObject ? &roomObject->Animations() : Object().GetAbove<AnimationModule>();
    if (!module) return;
    animationEvents = module->OnPlayAnimation.Subscribe([this](const std::string& name, int) {
        if (name == AnimationModule::DisappearAnimation || name == AnimationModule::DisappearSwitchAnimation)
            Disappear();
        else if (name == AnimationModule::AppearAnimation)
            Appear();
        else if (name == AnimationModule::SelectAnimation)
            Select();
    });
}

void RoomObjectAnimation::Appear() {
    if (!delayBeforeAppear) return PlayAnimation(appearClip);
    // The object is first put into its vanished state, so that it does not show during the delay.
    // With delayTime 0.5 the appear clip starts half a second later.
    InstantDisappear();
    Engine::CallAfter(delayTime, *this, [this] { PlayAnimation(appearClip); });
}

void RoomObjectAnimation::PlayAnimation(const std::string& clip) {
    if (roomObjectAnimation && !clip.empty()) roomObjectAnimation->Play(clip);
}

// --- clips of slots

void RoomObjectSlotEffect::Describe(Base::Fields& f) { FIELDS(f, roomObjectSlot, slotAnimation, clip); }

void RoomObjectSlotEffect::Started() {
    auto* slot = roomObjectSlot ? roomObjectSlot.Get() : Object().GetAbove<RoomObjectSlot>();
    if (!slot || !slotAnimation) return;
    connections += slot->ActiveObjectChanged.Subscribe([this](auto&, const RoomObject& object, auto&&...) {
        // Assigning the connection replaces the one to the former object, whose idle animation
        // then no longer starts the clip.
        animationEvents = object.Animations().OnPlayAnimation.Subscribe([this](const std::string& name, int) {
            if (name == AnimationModule::IdleAnimation) slotAnimation->Play(clip);
        });
    });
    // A closed slot waits for its first object. If the clip cannot be played, there is no end to
    // jump to.
    if (!slot->IsOpen() || !slotAnimation->Play(clip)) return;
    slotAnimation->SetTime(slotAnimation->Length(clip)); // the object was bought earlier: show the end of the clip
    slotAnimation->ApplyFields();
}

} // namespace Dodi
