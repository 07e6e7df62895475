#pragma once

#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// A ring of small things around the piece, or a single one on it.
struct PropsDecorationAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    int count = 16;
    float size = 0.05f;
    /// How much longer than wide they are, upwards.
    float stretch = 1;
    Base::Color color;
    float glossiness = 0.8f;
    void Describe(Base::Fields& f);
};

/// A handle on the side of the piece.
struct HandleDecorationAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Between its ends, and how far it stands off.
    float height = 0.4f, reach = 0.2f;
    float thickness = 0.035f;
    void Describe(Base::Fields& f);
};

/// What is put into the mouth of a vase. It jumps out of it.
struct PotterDecorAsset {
    struct Item {
        std::shared_ptr<Engine::Sprite> sprite;
        float height = 0.8f;
        /// To the side, in degrees, and from the axis.
        float lean = 0, offset = 0;
        /// It stays away where the mouth is narrower.
        float potRadiusLimit = 0;
        void Describe(Base::Fields& f);
    };
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<Item> items;
    void Describe(Base::Fields& f) { f("id", id)("icon", icon)("items", items); }
};

/// A lamp on top of the piece: a shade of this shape, which glows.
struct PotterLampAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Contour shade;
    Base::Color color, glow;
    /// How much of its light the piece gets.
    float finalStateLightRange = 0.16f;
    void Describe(Base::Fields& f) {
        f("id", id)("icon", icon)("shade", shade)("color", color)("glow", glow);
        f("finalStateLightRange", finalStateLightRange);
    }
};

/// Where a ring is: its band, of so many, and how far it is turned.
struct PropsInfo {
    std::string Id;
    int SegmentIndex = 0;
    float Angle = 0;
};

/// Where a handle is: the height of its middle, and on which side.
struct HandleInfo {
    std::string Id;
    float Height = 0;
    float Angle = 0;
};

/// Everything that a piece can carry. Empty lists: nothing of this kind.
struct OrnamentSettings {
    std::vector<PropsDecorationAsset> Props;
    std::vector<HandleDecorationAsset> Handles;
    std::vector<PotterDecorAsset> FinalDecors;
    std::vector<PotterLampAsset> FinalLamps;
    /// How much nearer to the axis one end of a handle may be than the other.
    float maxHandleLenght = 0.3f;
    void Describe(Base::Fields& f);
};

/// What a piece carries.
struct Ornaments {
    std::vector<PropsInfo> Props;
    std::vector<HandleInfo> Handles;
    std::optional<int> decorID, plafondID;
};

Engine::SceneObject& AddProps(Pot& pot, const PropsDecorationAsset& asset, const PropsInfo& place, int segments);
/// In the colour of the glaze, or of a warning.
Engine::SceneObject& AddHandle(Pot& pot, const HandleDecorationAsset& asset, const HandleInfo& place,
                               Base::Color color);
/// Whether both its ends reach the piece, and neither another handle nor a ring is in their way.
bool FitsHandle(const Pot& pot, const OrnamentSettings& settings, const Ornaments& there, int segments,
                const HandleDecorationAsset& asset, const HandleInfo& place);
Engine::SceneObject& AddDecor(Pot& pot, const PotterDecorAsset& asset);
/// All its items leap out of the vase, one after the other, and swing until they are still.
void LetDecorJump(Engine::SceneObject& decor);
Engine::SceneObject& AddLamp(Pot& pot, const PotterLampAsset& asset);
/// Switches it on: it flares up, and its light falls on the piece.
void LightLamp(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset);

/// What a piece carries, as it is on the screen. In the order in which it was put there.
struct PlacedOrnaments {
    std::vector<Engine::Ref<Engine::SceneObject>> props, handles;
    /// The flowers or the lampshade.
    Engine::Ref<Engine::SceneObject> ornament;
};
/// All of it. What is not known any more is left out.
PlacedOrnaments Dress(Pot& pot, const OrnamentSettings& settings, const Ornaments& worn, int segments,
                      Base::Color glaze);

} // namespace QuonMinigames::Potter
