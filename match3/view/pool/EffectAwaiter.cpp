/*
 * Keeps effects until they have played out, then gives them to DestroyWithPool(). PutFx() relies
 * on the effect's FxHandler to learn when it is over or, without one, on a VFXAwaiter that watches
 * its particles and trails. Update() checks the awaited effects and also counts down their time
 * limits. PausedEffects works separately: it stops emitting particles and remembers them for
 * Resume().
 */
#include "match3/view/pool/EffectAwaiter.h"

#include "engine/app/Application.h"
#include "engine/drawing/Line.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Engine::ParticleEffect;
using Engine::Trail;

void VFXAwaiter::Add(const Engine::SceneObject& root) {
    // Also needed because the check for `isEndless` below dereferences each entry.
    std::erase_if(particles, [](auto& effect) { return !effect; }); // of effects that no longer exist
    for (ParticleEffect* effect : root.GetAllBelow<ParticleEffect>()) particles.emplace_back(effect);
    for (Trail* trail : root.GetAllBelow<Trail>()) trails.emplace_back(trail);
    isEndless = !particles.empty() &&
                std::ranges::all_of(particles, [](auto& effect) { return effect->loop && effect->IsEmitting(); });
}

void VFXAwaiter::Clear() {
    particles.clear();
    trails.clear();
    isEndless = false; // else a view that is reused would count as alive forever
}

bool VFXAwaiter::IsAlive() {
    std::erase_if(particles, [](auto& effect) { return !effect || !effect->IsAlive(); });
    std::erase_if(trails, [](auto& trail) { return !trail || !trail->Object().IsLive() || !trail->PointCount(); });
    // An endless effect counts as alive even with both lists empty, until Clear() or another
    // Add().
    return isEndless || !particles.empty() || !trails.empty();
}

void PausedEffects::Pause(ParticleEffect& effect) {
    // Effects that had already stopped aren't recorded, so Resume() doesn't start them.
    if (!effect.IsEmitting()) return;
    effects.emplace_back(&effect);
    effect.Stop(false);
}

/// Effects that don't loop are not resumed: their time has passed.
void PausedEffects::Resume() {
    for (auto& effect : std::exchange(effects, {}))
        if (effect && effect->loop) effect->Play(false);
}

void FxHandler::Describe(Base::Fields& f) {
    FIELDS(f, mode, destroyTime);
    f("particleSystems", particleSystems, {.collected = true});
}

void FxHandler::Enabled() {
    // An object can be enabled again after a use, so the state of the last run must be reset.
    isOver = false;
    timer = destroyTime;
}

void FxHandler::Update() {
    constexpr int ByTime = 1, ByParticles = 2;
    timer -= Engine::App().clock.Delta();
    const int bits = static_cast<int>(mode);
    const bool timeIsUp = timer <= 0;
    const bool particlesAreGone =
        std::ranges::none_of(particleSystems, [](auto& effect) { return effect && effect->IsPlaying(); });
    // Each condition chosen by a bit of `mode` must hold: with 3, both the time and the particles
    // must be over; with 0, the first update ends the effect.
    if (((bits & ByTime) && !timeIsUp) || ((bits & ByParticles) && !particlesAreGone)) return;
    isOver = true;
    if (AutoDestroy)
        DestroyWithPool(Object());
    else
        Object().SetActive(false);
}

void EffectAwaiter::PutFx(Engine::SceneObject& effect, float maxSeconds) {
    AwaitedEffect awaited{&effect, effect.Get<FxHandler>(), {}, maxSeconds};
    // The awaiter destroys the object itself; with AutoDestroy the handler would do it too.
    if (awaited.handler)
        awaited.handler->AutoDestroy = false;
    else
        awaited.watcher.Add(effect);
    if (awaited.watcher.IsEndless() && maxSeconds < Unlimited) awaited.secondsLeft = 0;
    effects.push_back(std::move(awaited));
}

void EffectAwaiter::Update() {
    std::erase_if(effects, [](AwaitedEffect& effect) {
        effect.secondsLeft -= Engine::App().clock.Delta();
        const bool isAlive = effect.handler ? effect.handler->IsAlive() : effect.watcher.IsAlive();
        if (effect.object && effect.secondsLeft > 0 && isAlive) return false;
        if (effect.object) DestroyWithPool(*effect.object);
        return true;
    });
}

void EffectAwaiter::LetRunOut(Engine::SceneObject& effect) {
    // Stopping comes first: PutFx() would otherwise find looping particles that still emit, and
    // could count the effect as endless.
    for (auto* particles : effect.GetAllBelow<Engine::ParticleEffect>()) particles->Stop(false);
    PutFx(effect);
}

void EffectAwaiter::Clean() {
    // The list is emptied first, so calls made during the destruction find no old entries.
    for (AwaitedEffect& effect : std::exchange(effects, {}))
        if (effect.object) DestroyWithPool(*effect.object);
}

} // namespace Puzzle::Match3
