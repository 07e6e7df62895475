/*
 * Restarts a vibration whenever its frame is shown, and stops it on hiding.
 */
#include "ui/widgets/VibrationSequence.h"

namespace Dodi {

void VibrationSequence::ActiveChangeHandle(bool isShown) {
    playing.Kill();
    if (isShown) playing = StartVibrationSequence(config);
}

} // namespace Dodi
