#pragma once

#include "engine/input/Keys.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Saves a screenshot when a developer presses a key, or puts `touchesCount` fingers on the screen.
class ScreenshotMaker final : public Engine::Component {
public:
    int keyCode = int(Engine::Key::F1) + 2; // F3
    int touchesCount = 5;
    std::string path; // folder; empty: "screenshots" in the data folder

    void Describe(Base::Fields& f) override { FIELDS(f, keyCode, touchesCount, path); }

protected:
    void Update() override;

private:
    Engine::Routine TakePicture();
    bool isTouched = false;
};

} // namespace Dodi
