#include "ui/frames/AmbientSound.h"

#include "ui/frames/UiManager.h"

#include <utility>

namespace Dodi {

void AmbientSound::ActiveChangeHandle(bool isShown) {
    const UiManager* ui = UiManager::Instance();
    if (!ui) return;
    if (const auto ending = std::exchange(end, nullptr)) ending();
    if (isShown) end = ui->SoundManager().PlayOn(sound);
}

} // namespace Dodi
