#pragma once

#include "engine/time/Routine.h"

namespace Dodi {

class FeaturesManager;

/// Announces new features: shows their buttons at home, with a lock. Most features are announced one at a time, in the
/// order of the levels that unlock them: the next one follows when the player has reached the level of the last.
/// Features that may be locked out of sequence are all announced at once.
void AnnounceFeatures(const FeaturesManager& features);
/// Hides the buttons of announced features whose time is over.
void RefreshAnnounced(const FeaturesManager& features);
/// Unlocks the features whose level the player has reached, with an animation.
Engine::Routine UnlockFeatures(const FeaturesManager& features);

} // namespace Dodi
