#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Sprite.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/ReadyMarker.h"

#include <map>

namespace Dodi {

/// Picture of a thing that the player made in a craft, with its place in the frame in which it was rendered.
struct RenderedSprite {
    std::shared_ptr<Engine::Texture> Image;
    Base::Vector2 Position, Size, ParentRectSize;
};

struct SpritePair {
    RenderedSprite Subject, Shadow;
};

/// Shows a thing that the player has made in a craft ("Quon"): by the pictures that were rendered there, or by prepared
/// sprites that match the player's choices.
class QuonVisualComponent final : public AnimatedVisualComponent {
public:
    enum class QuonPart { None = -1, Material, Decor };
    friend ENUM_NAMES(QuonPart, None, Material, Decor);

    /// Keys under which the crafts store the pictures, and the player's choices.
    std::string TextureName, MinigameDataResultKey;

    /// Returns the number of pictures that are needed from the craft.
    int GetQuonCountResultRequired() const;
    /// Shows the player's pictures. `minigameData` has the number of the chosen sprite for each part: "material",
    /// "decor".
    void SetQuonResult(const std::vector<SpritePair>& spritePairs,
                       const std::map<std::string, std::string>& minigameData);
    /// Ready when the pictures have arrived.
    ReadyMarker& Ready() { return readyMarker; }

    void Describe(Base::Fields& f) override;

protected:
    const char* Title() const override { return "QuonVisualComponent "; }

private:
    struct MadePicture {
        Engine::Ref<Engine::SpriteRenderer> subject, shadow;
        /// Sprites of the template. The player's pictures get their size from them.
        std::shared_ptr<Engine::Sprite> templateSubject, templateShadow;
        void Describe(Base::Fields& f) { FIELDS(f, subject, shadow); }
    };
    struct PreparedPicture {
        QuonPart part = QuonPart::None;
        Engine::Ref<Engine::SpriteRenderer> picture;
        std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by the number in `minigameData`
        void Describe(Base::Fields& f) { FIELDS(f, part, picture, sprites); }
    };

    std::vector<MadePicture> madePictures; // one for each SpritePair
    /// Size of the player's pictures, relative to the sprites of the template: a vase with flowers is larger than the
    /// vase.
    float madeScale = 1;
    std::vector<PreparedPicture> preparedPictures;
    ReadyMarker readyMarker;
};

} // namespace Dodi
