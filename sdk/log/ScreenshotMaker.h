#pragma once

#include "engine/input/Keys.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Keeps a picture of the screen when developers press a key, or lay so many fingers on it.
class ScreenshotMaker final : public Engine::Component {
public:
    int keyCode = int(Engine::Key::F1) + 2; // F3
    int touchesCount = 5;
    std::string path; // a folder; empty: "screenshots" beside the save

    void Describe(Base::Fields& f) override { FIELDS(f, keyCode, touchesCount, path); }

protected:
    void Update() override;

private:
    Engine::Routine TakePicture();
    bool isTouched = false;
};

} // namespace Dodi
