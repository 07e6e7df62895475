#pragma once

#include "engine/content/Config.h"
#include "minigames/sculpting/SculptureConfigPiece.h"

namespace QuonMinigames::DigIt {

/// A piece of a broken stone: a body with even faces.
struct StoneConfigPiece {
    /// What lies behind a face, if it is not one other piece: nothing, or any of those that touch this one.
    static constexpr int Outside = -1, Inside = -2;
    struct Face {
        std::vector<Base::Vector3> corners; // in order
        Base::Vector3 normal;
        int neighbour = Outside;

        /// The corners of a face without dents, which may come in any order and more than once.
        void PutInOrder();
        void Describe(Base::Fields& f) { FIELDS(f, corners, normal, neighbour); }
    };

    Base::Vector3 Position; // the middle of its corners
    std::vector<Face> faces;
    std::vector<int> NeighbourIndices; // those that touch it
    int group = 0;
    /// It counts for the progress of its group.
    bool isCounted = true;
    bool touchesSculpture = false, isRemoved = false;

    void FindPosition();
    void Describe(Base::Fields& f) { FIELDS(f, Position, faces, NeighbourIndices, group, isCounted, touchesSculpture); }
};

/// How a stone is broken.
struct StoneShape {
    int pieceCount = 190;
    /// How much stone there is around the figure.
    float margin = 0.13f;
    std::uint32_t seed = 1;

    void Describe(Base::Fields& f) {
        f("pieceCount", pieceCount, {.atLeast = 1, .atMost = 1000})("margin", margin, {.atLeast = 0})("seed", seed);
    }
};

/// A boulder around a figure, which comes off in pieces.
class StoneConfig final : public Engine::Config {
public:
    SculptureConfigPiece abstractSculpture;

    StoneConfig() = default;
    /// As somebody has modelled it.
    explicit StoneConfig(std::vector<StoneConfigPiece> pieces);
    /// Broken by chance. `groupHeights` are the lowest ones of the groups, from the top down, in shares of the whole.
    StoneConfig(const std::vector<Base::Vector3>& sculpture, const StoneShape& shape,
                const std::vector<float>& groupHeights);

    const std::vector<StoneConfigPiece>& Pieces() const { return pieces; }
    float Height() const { return height; }
    /// Of all pieces that lie there.
    void SetGroup(const Figure& region, int group);
    /// How many there were that count.
    int CountOfGroup(int group) const;
    int LeftOfGroup(int group) const;

    /// There is nothing behind it any more, or there never was.
    bool IsSeen(const StoneConfigPiece& piece, const StoneConfigPiece::Face& face) const;
    void RemoveStoneConfigPiece(int index) { pieces.at(std::size_t(index)).isRemoved = true; }
    /// Pieces that nothing holds: no chain of others joins them to the sculpture.
    std::vector<int> GetNotConnectedPiecesIndices() const;
    /// Where a ray first meets what is left.
    std::optional<Base::Vector3> Hit(const Engine::Ray& ray) const;

    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, pieces, abstractSculpture, height); }

private:
    std::vector<StoneConfigPiece> pieces;
    float height = 0;
};

} // namespace QuonMinigames::DigIt
