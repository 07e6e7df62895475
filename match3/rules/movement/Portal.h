#pragma once

#include "match3/rules/movement/Direction.h"
#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

class IPortalBoardComponent;

enum class PortalType : std::int32_t { Entrance = 0, Exit = 1 };

class PortalCellObjectData : public CellObjectData<PortalCellObjectData> {
public:
    static constexpr std::string_view Name = "Portal", Guid = "E76BDAB2-CF42-48E9-8608-78E0A1A07A1E";
    Match3::PortalType PortalType = Match3::PortalType::Entrance;
    std::int32_t PortalId = 0, OtherPortalId = 0;

    PortalCellObjectData() = default;
    PortalCellObjectData(Match3::PortalType portalType, std::int32_t id, std::int32_t otherId)
        : PortalType(portalType), PortalId(id), OtherPortalId(otherId) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(PortalId, OtherPortalId, PortalType); }
};

/// One end of a pair of portals: pieces that fall out of the entrance's cell arrive in the exit's cell. If one end is
/// removed, the other one is, too.
class IPortalCellObject : public CellObject<PortalCellObjectData> {
public:
    /// Raised by both ends when a piece has come through the pair.
    mutable Base::Signal<const ICellObject&> ObjectTeleported;

    using CellObject::CellObject;

    Match3::PortalType PortalType() const { return Data().PortalType; }
    std::int32_t PortalId() const { return Data().PortalId; }
    std::int32_t OtherPortalId() const { return Data().OtherPortalId; }

    /// Direction of gravity in the portal's cell when it was placed.
    Direction FlowDirection() const { return flowDirection; }

    void SetSibling(ICellObject& newSibling, Cell* previousOwner) override;
    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    Direction flowDirection = Direction::None;
};

class PortalCellObjectFeature : public CellObjectFeature<PortalCellObjectFeature, IPortalCellObject> {
public:
    static constexpr std::string_view Guid = "12E00A19-4B09-415E-904D-340D8FF85C0A";
};

class PortalBoardComponentData : public BoardComponentData<PortalBoardComponentData> {
public:
    static constexpr std::string_view Name = "PortalBoardComponent", Guid = "3FE2DEC2-EEEE-48AD-9810-3F2A83ADAABD";
};

/// Finds the pairs of portals, and connects their cells for gravity.
class IPortalBoardComponent : public BoardComponent<PortalBoardComponentData> {
public:
    struct Pair {
        IPortalCellObject &Entrance, &Exit;
    };

    mutable Base::Signal<const IPortalCellObject& /*entrance*/, const IPortalCellObject& /*exit*/> PortalPairRegistered,
        PortalPairRemoved;

    using BoardComponent::BoardComponent;

    /// Logs an error and ignores the portal if its id is taken.
    void RegisterPortal(IPortalCellObject& portal);
    void RemovePortal(IPortalCellObject& portal);

    /// Returns the other end of a portal, or null if there is none or `portal` is not registered.
    IPortalCellObject* FindPartner(const IPortalCellObject& portal) const;
    std::vector<Pair> GetPairs() const;

protected:
    void OnInit() override;

private:
    std::vector<IPortalCellObject*> portals;
};

class PortalBoardComponentFeature : public BoardComponentFeature<PortalBoardComponentFeature, IPortalBoardComponent> {
public:
    static constexpr std::string_view Guid = "2ED36F33-2255-4C27-B026-F7E0AA516961";
    bool WorkInEditor() const override { return true; }
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

} // namespace Puzzle::Match3
