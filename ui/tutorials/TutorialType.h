#pragma once

#include <cstdint>

namespace Dodi {

/// Tutorials in a room: a box that has to be opened, the objects that are taken out of it, a mess that is cleaned up.
/// Templates have the numbers.
enum class TutorialType : std::int32_t {
#define BOX(box, tap, drag1, drag2) box##_Tap = tap, box##_Drag1 = drag1, box##_Drag2 = drag2
    BOX(ArtistWorkshop_Box1, 1, 2, 3),
    BOX(LivingRoom21_Box1, 4, 5, 6),
    BOX(LivingRoom21_Box2, 7, 8, 9),
    BOX(Yacht_Box1, 33, 31, 32),
    BOX(Yacht_Box2, 37, 35, 36),
    BOX(RooftopRestaraunt_Box1, 41, 39, 40),
    BOX(RooftopRestaraunt_Box2, 45, 43, 44),
    BOX(Bedroom8_Box1, 49, 47, 48),
    BOX(Garden_Box1, 53, 51, 52),
    BOX(Garden_Box2, 57, 55, 56),
    BOX(AntiqueStore_Box1, 61, 59, 60),
    BOX(AntiqueStore_Box2, 65, 63, 64),
    BOX(RomanticDate_Box1, 69, 67, 68),
    BOX(RomanticDate_Box2, 73, 71, 72),
    BOX(Bathroom4_Box1, 77, 75, 76),
    BOX(Cafe2_Box1, 83, 81, 82),
    BOX(Cafe2_Box2, 87, 85, 86),
    BOX(Childroom4_Box1, 90, 88, 89),
    BOX(Childroom4_Box2, 100, 98, 99),
    BOX(HawaiianParty_Box1, 103, 101, 102),
    BOX(HawaiianParty_Box2, 106, 104, 105),
    BOX(Terrace5_Box1, 109, 107, 108),
    BOX(Terrace5_Box2, 112, 110, 111),
    BOX(Loft_Box1, 115, 113, 114),
    BOX(Loft_Box2, 118, 116, 117),
    BOX(Chalet_Box1, 121, 119, 120),
    BOX(Chalet_Box2, 124, 122, 123),
    BOX(RomanticDate2_Box1, 127, 125, 126),
    BOX(RomanticDate2_Box2, 130, 128, 129),
    BOX(Library1_Box1, 133, 131, 132),
    BOX(Library1_Box2, 136, 134, 135),
    BOX(HouseOnTheWater_Box1, 139, 137, 138),
    BOX(HouseOnTheWater_Box2, 142, 140, 14), // 14, not 141: numbers that are stored must not change
    BOX(Oasis_Box1, 145, 143, 144),
    BOX(Oasis_Box2, 148, 146, 147),
    BOX(FlowerShop_Box1, 151, 149, 150),
    BOX(FlowerShop_Box2, 154, 152, 153),
    BOX(Loft2_Box1, 157, 155, 156),
    BOX(Loft2_Box2, 160, 158, 159),
    BOX(HawaiianParty2_Box1, 163, 161, 162),
    BOX(HawaiianParty2_Box2, 166, 164, 165),
    BOX(Cabinet2_Box1, 169, 167, 168),
    BOX(Cabinet2_Box2, 172, 170, 171),
    BOX(HomeCinema_Box1, 175, 173, 174),
    BOX(HomeCinema_Box2, 178, 176, 177),
    BOX(HouseOnTheWater2_Box1, 181, 179, 180),
    BOX(HouseOnTheWater2_Box2, 184, 182, 183),
    BOX(FlowerShop2_Box1, 187, 185, 186),
    BOX(FlowerShop2_Box2, 190, 188, 189),
    BOX(SwimmingPool_Box1, 193, 191, 192),
    BOX(SwimmingPool_Box2, 196, 194, 195),
#undef BOX
    Cleanup = 78,
    CleanupWin = 79,
    CleanupWithText = 80,
    TapTutorial = 1000, // anywhere: the caller gives text and place
    DragTutorial = 1001,
};

} // namespace Dodi
