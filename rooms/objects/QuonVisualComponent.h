#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Sprite.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/ReadyMarker.h"

#include <map>

namespace Dodi {

/// What a craft has left of one thing that the player made: a picture, and where it lies in the frame it was made in.
struct RenderedSprite {
    std::shared_ptr<Engine::Texture> Image;
    Base::Vector2 Position, Size, ParentRectSize;
};

struct SpritePair {
    RenderedSprite Subject, Shadow;
};

/// Something that the player has made in a craft. It shows his pictures, or those of prepared ones that are like his.
class QuonVisualComponent final : public AnimatedVisualComponent {
public:
    enum class QuonPart { None = -1, Material, Decor };
    friend ENUM_NAMES(QuonPart, None, Material, Decor);

    /// Under which the crafts keep what was made: the pictures, and what was chosen.
    std::string TextureName, MinigameDataResultKey;

    int GetQuonCountResultRequired() const;
    /// `minigameData` has a number for each part: "material", "decor".
    void SetQuonResult(const std::vector<SpritePair>& spritePairs,
                       const std::map<std::string, std::string>& minigameData);
    /// When it has its pictures.
    ReadyMarker& Ready() { return readyMarker; }

    void Describe(Base::Fields& f) override;

protected:
    const char* Title() const override { return "QuonVisualComponent "; }

private:
    struct MadePicture {
        Engine::Ref<Engine::SpriteRenderer> subject, shadow;
        std::shared_ptr<Engine::Sprite> firstSubject, firstShadow; // what stood there before he made his
        void Describe(Base::Fields& f) { FIELDS(f, subject, shadow); }
    };
    struct PreparedPicture {
        QuonPart part = QuonPart::None;
        Engine::Ref<Engine::SpriteRenderer> picture;
        std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by the number that was chosen
        void Describe(Base::Fields& f) { FIELDS(f, part, picture, sprites); }
    };

    std::vector<MadePicture> madePictures; // by pair
    /// How much larger than what stands there his pictures are: flowers need room that a vase alone doesn't.
    float madeScale = 1;
    std::vector<PreparedPicture> preparedPictures;
    ReadyMarker readyMarker;
};

} // namespace Dodi
