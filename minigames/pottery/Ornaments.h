#pragma once

#include "minigames/framework/rendering/Figure.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// Ring of small ornaments around the piece, or a single one. Each lies on the wall.
struct PropsDecorationAsset {
    /// One of the drops that make up an ornament. Offset from its middle and size are in fractions of the ornament's
    /// size; `turn` is in degrees.
    struct Part {
        Base::Vector2 offset;
        float size = 1, stretch = 1, turn = 0;
        Base::Color color;
        void Describe(Base::Fields& f) { FIELDS(f, offset, size, stretch, turn, color); }
    };
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    int count = 16;
    /// Angle from the front of the piece to the first ornament, in degrees. With half the distance between two
    /// ornaments, a ring fills the gaps of its neighbour.
    float angleOffset = 0;
    float size = 0.05f;
    /// Height of an ornament in relation to its width.
    float stretch = 1;
    Base::Color color;
    float glossiness = 0.8f;
    std::vector<Part> parts{{}};
    /// Replaces the parts. Modelled at size 1, on a wall at x = 0.
    std::shared_ptr<Figure> model;
    void Describe(Base::Fields& f);
};

/// Handle on the side of the piece.
struct HandleDecorationAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Distance between its two fastenings.
    float height = 0.4f;
    /// Modelled at height 1, on a wall whose outer side is at x = 0. The fastenings are extended to the wall of the
    /// piece.
    std::shared_ptr<Figure> model;
    void Describe(Base::Fields& f);
};

/// Flowers and the like, which leap out of the mouth of a vase.
struct PotterDecorAsset {
    struct Item {
        /// A low vase gets the small variant, which may be null.
        std::shared_ptr<Engine::Sprite> sprite, decorVariantSmall;
        /// Height above the rim.
        float height = 0.8f;
        /// Height of the small variant; 0 = the same.
        float smallHeight = 0;
        /// `lean`: tilt away from the axis, in degrees. `offset`: distance from the axis. `turn`: direction of both
        /// around the axis, in degrees.
        float lean = 0, offset = 0, turn = 0;
        /// The item is left out if the mouth of the vase is narrower.
        float potRadiusLimit = 0;
        static constexpr float UsualForce = 50;
        /// How strongly the item swings when the piece turns.
        float forceMultiplier = UsualForce;
        void Describe(Base::Fields& f);
    };
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<Item> items;
    /// Leap of the items over seconds: their vertical scale, and the force that pushes them away from the axis.
    Base::Curve jumpingCurve = Base::Curve({{0, 0.2f, 0, 4}, {0.34f, 1.12f, 0, 0}, {0.55f, 1, 0, 0}});
    Base::Curve physicsEnabledCurve = Base::Curve({{0.2f, 0, 0, 0}, {0.26f, 1, 0, 0}, {0.32f, 0, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, items, jumpingCurve, physicsEnabledCurve); }
};

/// Lampshade or lid on top of a piece. A lid doesn't glow.
struct PotterLampAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Contour shade;
    Base::Color color, glow = Base::Color::Clear;
    /// True: its wide parts are adapted to the rim of the piece. `referenceRadius` is the rim for which `shade` was
    /// drawn.
    bool isResizable = false;
    float referenceRadius = 1;
    /// Position of its foot, relative to the middle of the rim.
    Base::Vector3 lampPosOffset;
    /// Surface and icon for each glaze; empty = always the same.
    std::vector<PotSurface> capMaterials;
    std::vector<std::shared_ptr<Engine::Sprite>> capIcons;
    /// Share of its light that falls on the piece, in the finale and while the player chooses.
    float finalStateLightRange = 0.16f, decorationStateLightRange = 0.16f;
    /// Animation that plays when the player chooses it, and again in the finale; none = it grows.
    std::shared_ptr<const Engine::Clip> showingAnimationClip;
    /// Brightness over the seconds since it was switched on.
    Base::Curve emissionCurve{
        {{0, 0, 0, 0}, {0.08f, 0.7f, 0, 0}, {0.14f, 0.1f, 0, 0}, {0.32f, 1.35f, 0, 0}, {0.8f, 1, 0, 0}}};
    /// True: the lamp shines from the beginning of the finale, instead of being switched on there.
    bool IgnoreEmissionPlayAtFinal = true;
    /// Position of the glint in the finale, relative to this object; none = on the rim of the piece.
    std::optional<Base::Vector3> toothShineRoot;
    void Describe(Base::Fields& f);
    bool IsLamp() const { return glow != Base::Color::Clear; }
    const std::shared_ptr<Engine::Sprite>& GetIcon(int glaze) const {
        const auto index = capMaterials.empty() ? 0 : std::size_t(glaze);
        return index < capIcons.size() ? capIcons[index] : icon;
    }
};

/// Place of a ring: index of its band, number of bands on the piece, and rotation in degrees.
struct PropsInfo {
    std::string Id;
    int SegmentIndex = 0, SegmentCount = 1;
    float Angle = 0;
};

/// Place of a handle: height of its middle, direction in degrees, and distance of its body from the axis. The
/// fastenings bridge the gap to the wall.
struct HandleInfo {
    std::string Id;
    float Height = 0;
    float Angle = 0;
    float Distance = 0;
};

/// Ornaments that the player can choose. Empty lists: none of this kind.
struct OrnamentSettings {
    std::vector<PropsDecorationAsset> Props;
    std::vector<HandleDecorationAsset> Handles;
    std::vector<PotterDecorAsset> FinalDecors;
    std::vector<PotterLampAsset> FinalLamps;
    /// Maximum length of a handle's fastenings, which are extended until they meet the wall.
    float maxHandleLenght = 1;
    /// Vases below this height get the small variants of the flowers.
    float bigDecorPotHeightLimit = 0;
    /// Material of the wheel from the choice of a lampshade or a lid on; none = unchanged.
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f);
};

/// Rotation of each item in a vase.
using DecorPose = std::vector<Base::Quaternion>;

/// Ornaments that a piece has.
struct Ornaments {
    std::vector<PropsInfo> Props;
    std::vector<HandleInfo> Handles;
    /// Index in `FinalDecors`, and in `FinalLamps`.
    std::optional<int> decorID, plafondID;
    /// Rotation of the flowers when the piece was recorded; empty = as they are arranged at first.
    DecorPose decorData;
};

Engine::SceneObject& AddProps(Pot& pot, const PropsDecorationAsset& asset, const PropsInfo& placement);
/// Adds a handle. `surface` is its look, usually the one that belongs to the glaze.
Engine::SceneObject& AddHandle(Pot& pot, const HandleDecorationAsset& asset, const HandleInfo& placement,
                               const PotSurface& surface);
/// Which ends of a handle meet the wall. The others stay short.
struct Fastenings {
    bool top = true, bottom = true;
};
/// Moves a handle to another place, and extends those of its ends that meet the wall.
void MoveHandle(Pot& pot, Engine::SceneObject& handle, const HandleDecorationAsset& asset, const HandleInfo& placement,
                Fastenings fastened = {});
/// Sets the look of a handle, a lampshade or a lid.
void SetSurface(Engine::SceneObject& ornament, const PotSurface& surface);
/// Returns the place of a handle that is held by a finger beside the piece, but never within the wall. `finger` is
/// relative to the foot of the piece, `pieceRotation` is in degrees.
HandleInfo HandleAt(const Pot& pot, const HandleDecorationAsset& asset, Base::Vector2 finger, float pieceRotation);
/// Returns which ends of a handle would meet the wall at this place; none of them if another handle is in the way. The
/// player can only attach a handle whose ends both meet the wall.
Fastenings FasteningsOf(const Pot& pot, const OrnamentSettings& settings, const Ornaments& present,
                        const HandleDecorationAsset& asset, const HandleInfo& placement);
Engine::SceneObject& AddDecor(Pot& pot, const PotterDecorAsset& asset, float bigDecorPotHeightLimit);
/// Lets all flowers leap out of the vase.
void PlayDecorJump(Engine::SceneObject& decor, const PotterDecorAsset& asset);
/// Returns how far the tallest of all flowers, or of all lampshades and lids, would stand out of the piece.
float FullHeight(const Pot& pot, const OrnamentSettings& settings);
float FullHeight(const std::vector<PotterLampAsset>& lamps);
DecorPose PoseOf(const Engine::SceneObject& decor);
/// Puts the flowers into this pose. They don't swing until PlayDecorJump() is called.
void RestorePose(Engine::SceneObject& decor, const DecorPose& pose);
Engine::SceneObject& AddLamp(Pot& pot, const PotterLampAsset& asset, int glaze);
/// Plays the animation with which a lampshade or a lid appears.
void PlayLampAppearance(Engine::SceneObject& lamp, const PotterLampAsset& asset);
/// Lets a lamp shine. `range` is the fraction of its light that falls on the piece, `strength` its brightness. Ignores
/// lids.
void SetLampLight(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range, float strength = 1);
/// Switches a lamp on: its brightness follows `emissionCurve`. Ignores lids.
void SwitchOnLamp(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range);

/// Destroys the object of an ornament.
void DestroyOrnament(Engine::Ref<Engine::SceneObject>& ornament);

/// Scene objects of a piece's ornaments, in the order in which they were added.
struct PlacedOrnaments {
    std::vector<Engine::Ref<Engine::SceneObject>> props, handles;
    /// Flowers; lampshade or lid.
    Engine::Ref<Engine::SceneObject> decor, lamp;
};
/// Adapts ornaments to a new shape of the piece, which has `segments` bands for rings. Rings stay at their fraction of
/// the height, handles move out to the wall, and ornaments that have no place any more are removed.
void FitToShape(const Pot& pot, const OrnamentSettings& settings, int segments, Ornaments& ornaments);
/// Adds all these ornaments to a piece. Unknown ones are left out. `handles` is the surface of the handles.
PlacedOrnaments AddOrnaments(Pot& pot, const OrnamentSettings& settings, const Ornaments& ornaments, int glaze,
                             const PotSurface& handles);

} // namespace QuonMinigames::Potter
