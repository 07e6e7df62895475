/*
 * Guards the life steps of entities with flags, so that repeated calls do nothing.
 */
#include "puzzle/game/Entity.h"

#include "puzzle/game/Game.h"

#include <utility>

namespace Puzzle {

void IEntity::PreInit() {
    if (isPreInited) return;
    OnPreInit();
    isPreInited = true;
}

void IEntity::Init() {
    if (isInited) return;
    OnInit();
    isInited = true;
}

void IObject::Release() {
    // Set first, so that a handler of Released can call Release() again harmlessly.
    if (std::exchange(isReleased, true)) return;
    Released.Raise();
    OnRelease();
    connections.Clear();
    game.SetObject(id, nullptr);
}

void IObject::Die() {
    if (std::exchange(isDead, true)) return;
    Died.Raise();
    OnDie();
}

} // namespace Puzzle
