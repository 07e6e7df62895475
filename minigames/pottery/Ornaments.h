#pragma once

#include "minigames/framework/rendering/Figure.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// A ring of small things around the piece, or a single one on it. They follow the wall.
struct PropsDecorationAsset {
    /// What one of them is put together from, in shares of its size: drops beside and above its middle, which lie
    /// turned by so many degrees.
    struct Part {
        Base::Vector2 offset;
        float size = 1, stretch = 1, turn = 0;
        Base::Color color;
        void Describe(Base::Fields& f) { FIELDS(f, offset, size, stretch, turn, color); }
    };
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    int count = 16;
    /// How far around the piece the first one is from the front, in degrees: half a gap lets a ring fill those of the
    /// one above it.
    float angleOffset = 0;
    float size = 0.05f;
    /// How much longer than wide they are, upwards.
    float stretch = 1;
    Base::Color color;
    float glossiness = 0.8f;
    std::vector<Part> parts{{}};
    /// In place of the parts: as large as 1, on a wall that is at x = 0.
    std::shared_ptr<Figure> model;
    void Describe(Base::Fields& f);
};

/// A handle on the side of the piece.
struct HandleDecorationAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Between its fastenings.
    float height = 0.4f;
    /// As high as 1, on a wall whose outer side is at x = 0. Both fastenings reach the piece, however that leans.
    std::shared_ptr<Figure> model;
    void Describe(Base::Fields& f);
};

/// What is put into the mouth of a vase. It jumps out of it.
struct PotterDecorAsset {
    struct Item {
        /// In a low pot the small one, if there is one.
        std::shared_ptr<Engine::Sprite> sprite, decorVariantSmall;
        float height = 0.8f;
        /// Of the small one; 0: the same.
        float smallHeight = 0;
        /// To the side, in degrees, and from the axis; and how far that side is turned about it.
        float lean = 0, offset = 0, turn = 0;
        /// It stays away where the mouth is narrower.
        float potRadiusLimit = 0;
        static constexpr float UsualForce = 50;
        /// How strongly it swings when the piece turns.
        float forceMultiplier = UsualForce;
        void Describe(Base::Fields& f);
    };
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::vector<Item> items;
    /// How high they all stand on their way out, by seconds; and how strongly they are pushed outwards meanwhile.
    Base::Curve jumpingCurve = Base::Curve({{0, 0.2f, 0, 4}, {0.34f, 1.12f, 0, 0}, {0.55f, 1, 0, 0}});
    Base::Curve physicsEnabledCurve = Base::Curve({{0.2f, 0, 0, 0}, {0.26f, 1, 0, 0}, {0.32f, 0, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, items, jumpingCurve, physicsEnabledCurve); }
};

/// What crowns the piece: a lampshade of this shape, which glows, or a lid, which does not.
struct PotterLampAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Contour shade;
    Base::Color color, glow = Base::Color::Clear;
    /// Its wide parts follow the mouth of the piece; it is drawn for this one.
    bool isResizable = false;
    float referenceRadius = 1;
    /// Its foot, from the middle of the rim.
    Base::Vector3 lampPosOffset;
    /// How it looks and is offered with each of the glazes; none: always the same.
    std::vector<PotSurface> capMaterials;
    std::vector<std::shared_ptr<Engine::Sprite>> capIcons;
    /// How much of its light the piece gets, in the end and while the player chooses.
    float finalStateLightRange = 0.16f, decorationStateLightRange = 0.16f;
    /// How it comes when the player chooses it, and once more in the finale; none: it grows.
    std::shared_ptr<const Engine::Clip> showingAnimationClip;
    /// How strongly it shines when it is switched on, by seconds: it flickers, flares up and burns steadily.
    Base::Curve emissionCurve{
        {{0, 0, 0, 0}, {0.08f, 0.7f, 0, 0}, {0.14f, 0.1f, 0, 0}, {0.32f, 1.35f, 0, 0}, {0.8f, 1, 0, 0}}};
    /// It burns already when the finale begins, and is not switched on anew.
    bool IgnoreEmissionPlayAtFinal = true;
    /// Where its glint is in the finale, from its middle; none: on the rim of the piece.
    std::optional<Base::Vector3> toothShineRoot;
    void Describe(Base::Fields& f);
    bool IsLamp() const { return glow != Base::Color::Clear; }
    const std::shared_ptr<Engine::Sprite>& GetIcon(int glaze) const {
        const auto index = capMaterials.empty() ? 0 : std::size_t(glaze);
        return index < capIcons.size() ? capIcons[index] : icon;
    }
};

/// Where a ring is: its band, of so many, and how far it is turned.
struct PropsInfo {
    std::string Id;
    int SegmentIndex = 0, SegmentCount = 1;
    float Angle = 0;
};

/// Where a handle is: the height of its middle, on which side, and how far from the axis its fastenings begin.
struct HandleInfo {
    std::string Id;
    float Height = 0;
    float Angle = 0;
    float Distance = 0;
};

/// Everything that a piece can carry. Empty lists: nothing of this kind.
struct OrnamentSettings {
    std::vector<PropsDecorationAsset> Props;
    std::vector<HandleDecorationAsset> Handles;
    std::vector<PotterDecorAsset> FinalDecors;
    std::vector<PotterLampAsset> FinalLamps;
    /// So long can the fastenings of a handle be, each of which grows until it meets the wall.
    float maxHandleLenght = 1;
    /// Lower ones get the small flowers.
    float bigDecorPotHeightLimit = 0;
    /// What the wheel is made of while a lamp or a lid is chosen; none: as before.
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;
    void Describe(Base::Fields& f);
};

/// Each item of what is in a vase, as it has come to swing.
using DecorPose = std::vector<Base::Quaternion>;

/// What a piece carries.
struct Ornaments {
    std::vector<PropsInfo> Props;
    std::vector<HandleInfo> Handles;
    std::optional<int> decorID, plafondID;
    /// How the flowers stood last; none: as they are put there.
    DecorPose decorData;
};

Engine::SceneObject& AddProps(Pot& pot, const PropsDecorationAsset& asset, const PropsInfo& place);
/// As the glaze has it, or in the colour of a warning.
Engine::SceneObject& AddHandle(Pot& pot, const HandleDecorationAsset& asset, const HandleInfo& place,
                               const PotSurface& surface);
/// Which of its ends meet the wall. The others stay short.
struct Fastenings {
    bool top = true, bottom = true;
};
/// The same one somewhere else, or with another surface.
void ChangeHandle(Pot& pot, Engine::SceneObject& handle, const HandleDecorationAsset& asset, const HandleInfo& place,
                  Fastenings fastened = {});
void CoverHandle(Engine::SceneObject& handle, const PotSurface& surface);
/// Where one is that a finger holds beside the piece, which is turned so far. It can't be within the wall.
HandleInfo HandleAt(const Pot& pot, const HandleDecorationAsset& asset, Base::Vector2 finger, float turned);
/// What holds it there: nothing where another handle is in its way. It has to be both ends.
Fastenings FasteningsOf(const Pot& pot, const OrnamentSettings& settings, const Ornaments& there,
                        const HandleDecorationAsset& asset, const HandleInfo& place);
Engine::SceneObject& AddDecor(Pot& pot, const PotterDecorAsset& asset, float bigDecorPotHeightLimit);
/// All its items leap out of the vase, and swing until they are still.
void LetDecorJump(Engine::SceneObject& decor, const PotterDecorAsset& asset);
/// How far the tallest item of all of them stands out of this piece.
float FullHeight(const Pot& pot, const OrnamentSettings& settings);
float FullHeight(const std::vector<PotterLampAsset>& lamps);
DecorPose PoseOf(const Engine::SceneObject& decor);
/// It stands so from now on, and does not swing until it leaps again.
void RestorePose(Engine::SceneObject& decor, const DecorPose& pose);
Engine::SceneObject& AddLamp(Pot& pot, const PotterLampAsset& asset, int glaze);
/// Before the player's eyes, as its design has it.
void LetLampCome(Engine::SceneObject& lamp, const PotterLampAsset& asset);
/// It burns, and so much of its light falls on the piece.
void ShineOn(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range, float strength = 1);
/// Switches it on: it flares up first.
void LightLamp(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range);

/// None of it is left.
void TakeAway(Engine::Ref<Engine::SceneObject>& ornament);

/// What a piece carries, as it is on the screen. In the order in which it was put there.
struct PlacedOrnaments {
    std::vector<Engine::Ref<Engine::SceneObject>> props, handles;
    /// The flowers in it, and the lampshade or the lid on it.
    Engine::Ref<Engine::SceneObject> decor, lamp;
};
/// The piece has another shape now, with so many bands for rings. Those stay at their share of its height, its handles
/// move out to the wall, and what has no place there any more is gone.
void FitToShape(const Pot& pot, const OrnamentSettings& settings, int segments, Ornaments& worn);
/// All of it. What is not known any more is left out.
PlacedOrnaments Dress(Pot& pot, const OrnamentSettings& settings, const Ornaments& worn, int glaze,
                      const PotSurface& handles);

} // namespace QuonMinigames::Potter
