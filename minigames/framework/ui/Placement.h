#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"

namespace QuonMinigames {

/// Keeps an image at the beginning of a centred text, whatever the length of the text is.
class ImageTextPlacer final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, offset, text, image); }

protected:
    void LateUpdate() override { image->SetLocalPosition(offset - Base::Vector3::Right * (text->Layout().size.x / 2)); }

private:
    Base::Vector3 offset;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> image;
};

} // namespace QuonMinigames
