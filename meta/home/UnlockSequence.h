#pragma once

#include "engine/time/Routine.h"

namespace Dodi {

class FeaturesManager;

/// New features introduce themselves at home one at a time. The one with the lowest level stands there locked until the
/// player has reached that; then it is the next one's turn.
void AnnounceFeatures(const FeaturesManager& features);
/// What was only announced leaves the screen when its time is over.
void RefreshAnnounced(const FeaturesManager& features);
/// Opens those whose level the player has reached.
Engine::Routine UnlockFeatures(const FeaturesManager& features);

} // namespace Dodi
