/*
 * Manages the Life record that references share: the first Hold creates it, and whichever lets go
 * last, the target or a holder, deletes it.
 */
#include "engine/scene/Ref.h"

#include "engine/scene/ComponentErrors.h"

namespace Engine {

namespace {
std::int32_t lastId = 0;
}

Living::Living() : id(++lastId) {}

Living::~Living() {
    BeginNewLife();
    // BeginNewLife() has just cleared the flag, so it is set again.
    destroyed = true;
}

void Living::MarkDestroyed() {
    destroyed = true;
    if (life) life->destroyed = true;
}

void Living::BeginNewLife() {
    destroyed = false;
    if (!life) return;
    life->destroyed = life->removed = true;
    if (life->holders == 0) delete life;
    life = nullptr;
}

Hold::Hold(const Living* living) {
    if (!living) return;
    auto& slot = const_cast<Living*>(living)->life;
    if (!slot) {
        slot = new Life;
        // A first reference made after destruction must test empty, too.
        slot->destroyed = living->destroyed;
    }
    life = slot;
    ++life->holders;
}

void Hold::Drop() {
    // Without `removed`, the target still points to this record and will reuse or delete it.
    if (life->removed) delete life;
}

void Hold::Throw() const {
    if (!life) throw EmptyReference();
    throw std::logic_error("A reference was used whose object has been removed");
}

} // namespace Engine
