/*
 * Declares the board components for visual, audio and haptic effects, each as a set of data,
 * component and feature. The data class supplies the name and the Guid and makes the component a
 * type of its own; the feature names that component as a template argument. Where an effect has
 * settings, the feature holds them as ValueRef fields with defaults and serializes them, and the
 * component's constructor takes over their values as constants.
 */
#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

// Settings of visual effects that are played all over the board. They have no influence on the game itself.
namespace Puzzle::Match3 {

// Component and feature refer to each other: the constructors below take a feature, and each
// feature has its component as a template argument. These declarations break the circle, and the
// constructor bodies have to stay where the features are complete types.
class GlowCellBoardComponentFeature;
class GlassBreakBoardComponentFeature;
class ScreenLightningBoardComponentFeature;

class GlowCellBoardComponentData : public BoardComponentData<GlowCellBoardComponentData> {
public:
    static constexpr std::string_view Name = "GlowCell", Guid = "55524A3E-CAFE-4DDA-BB9C-F36B2E8474BA";
};

class IGlowCellBoardComponent : public BoardComponent<GlowCellBoardComponentData> {
public:
    // Constant, so a component keeps the settings with which it was built and can't be assigned
    // to.
    const bool IsEnabled;
    const int MaxOverlappingEffects, OverlappingDelay; // glows per cell; milliseconds for which each one counts

    IGlowCellBoardComponent(const Origin& origin, const GlowCellBoardComponentFeature& feature);
};

class GlowCellBoardComponentFeature
    : public BoardComponentFeature<GlowCellBoardComponentFeature, IGlowCellBoardComponent> {
public:
    static constexpr std::string_view Guid = "A12014A2-3B0B-4AED-9AE3-0E77A2D77A12";
    ValueRef<bool> IsEnabled = true;
    ValueRef<std::int32_t> MaxOverlappingEffects = 1, OverlappingDelay = 300;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        // The base part comes first, then the fields in this order. Reading and writing share this
        // one call, so a changed order would assign stored values to the wrong settings.
        s.AddAny(IsEnabled, MaxOverlappingEffects, OverlappingDelay);
    }
};

class GlassBreakBoardComponentData : public BoardComponentData<GlassBreakBoardComponentData> {
public:
    static constexpr std::string_view Name = "GlassBreak", Guid = "77AA7624-28AC-40F4-896F-3A02422DFC41";
};

class IGlassBreakBoardComponent : public BoardComponent<GlassBreakBoardComponentData> {
public:
    // Two independent switches: the constructor copies both as they are and does not combine them,
    // so a reader of ShowOnWeakDevices has to look at IsEnabled as well.
    const bool IsEnabled, ShowOnWeakDevices;

    IGlassBreakBoardComponent(const Origin& origin, const GlassBreakBoardComponentFeature& feature);
};

class GlassBreakBoardComponentFeature
    : public BoardComponentFeature<GlassBreakBoardComponentFeature, IGlassBreakBoardComponent> {
public:
    static constexpr std::string_view Guid = "FDC92E56-BBC5-4C43-8576-AD1BC7BB01EC";
    ValueRef<bool> IsEnabled = true, ShowOnWeakDevices = true;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        // Both fields are of the same type, so swapping them would still compile but exchange
        // their meaning in stored data.
        s.AddAny(IsEnabled, ShowOnWeakDevices);
    }
};

class ScreenLightningBoardComponentData : public BoardComponentData<ScreenLightningBoardComponentData> {
public:
    static constexpr std::string_view Name = "ScreenLightning", Guid = "422657BC-7A93-4AD1-85C7-B52574647AAD";
};

class IScreenLightningBoardComponent : public BoardComponent<ScreenLightningBoardComponentData> {
public:
    // This effect has no IsEnabled setting, unlike the two above; the switch for weak devices is
    // its only one.
    const bool ShowOnWeakDevices;

    IScreenLightningBoardComponent(const Origin& origin, const ScreenLightningBoardComponentFeature& feature);
};

class ScreenLightningBoardComponentFeature
    : public BoardComponentFeature<ScreenLightningBoardComponentFeature, IScreenLightningBoardComponent> {
public:
    static constexpr std::string_view Guid = "040C7BB6-FDF0-4172-839D-8C48E053932A";
    ValueRef<bool> ShowOnWeakDevices = true;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(ShowOnWeakDevices);
    }
};

// The following components have no behaviour; views are bound to them.

class BoardShakeBoardComponentData : public BoardComponentData<BoardShakeBoardComponentData> {
public:
    static constexpr std::string_view Name = "BoardShake", Guid = "5FC35F9B-BE19-4E51-A597-449C8AA6F060";
};
using IBoardShakeBoardComponent = BoardComponent<BoardShakeBoardComponentData>;
// Adds no fields, so the inherited Serialize() is enough. A setting would need an override here,
// and a component class with a constructor that takes the feature, in place of the alias.
class BoardShakeBoardComponentFeature
    : public BoardComponentFeature<BoardShakeBoardComponentFeature, IBoardShakeBoardComponent> {
public:
    static constexpr std::string_view Guid = "1A9A3252-9699-45CB-9BBB-20883B7C46A0";
};

class AudioBoardComponentData : public BoardComponentData<AudioBoardComponentData> {
public:
    static constexpr std::string_view Name = "Audio", Guid = "53FFDFEF-666B-4F29-8E84-0F7EB8BC0AC1";
};
using IAudioBoardComponent = BoardComponent<AudioBoardComponentData>;
// The component is an alias of the BoardComponent template, so only the data class as its argument
// keeps it apart from the shake and haptic components.
class AudioBoardComponentFeature : public BoardComponentFeature<AudioBoardComponentFeature, IAudioBoardComponent> {
public:
    static constexpr std::string_view Guid = "555EA91B-EFAB-4C85-AC17-BDF19B8D6AE4";
};

class HapticBoardComponentData : public BoardComponentData<HapticBoardComponentData> {
public:
    static constexpr std::string_view Name = "Haptic", Guid = "4A3331C0-2C41-4DCC-8731-93A7AA541473";
};
using IHapticBoardComponent = BoardComponent<HapticBoardComponentData>;
class HapticBoardComponentFeature : public BoardComponentFeature<HapticBoardComponentFeature, IHapticBoardComponent> {
public:
    static constexpr std::string_view Guid = "D40BE231-186A-4F95-A61D-966786495E92";
};

} // namespace Puzzle::Match3
