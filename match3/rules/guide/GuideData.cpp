/*
 * Reads and writes the steps of a guide, with the same functions for both directions. A step's
 * shared fields come first, then those of its own class, in a fixed order. Fields of later
 * versions sit behind version checks, so older data leaves them at their defaults.
 */
#include "match3/rules/guide/GuideData.h"

namespace Puzzle::Match3 {

void GuideStepData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(TextId, TextPosition);
    FixedVector2 dropped;
    // Version 0 stored one more point here. It has to be read, or the next fields would start at
    // the wrong place.
    if (s.Version() == 0) s.AddAny(dropped);
}

void CustomGuideStepData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    GuideStepData::Serialize(s);
    s.AddAny(Id);
}

void CustomM3GuideStepData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    GuideStepData::Serialize(s);
    s.AddAny(Id, SelectionPositions);
    if (s.Version() >= 6) s.AddAny(IsAdditional);
}

void Match3GuideStepData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    GuideStepData::Serialize(s);
    s.AddAny(SelectionPositions, SwapPositions, TapPositions);
    if (s.Version() >= 2) s.AddAny(IsFingerEnabled);
    if (s.Version() >= 3) s.AddAny(IsHardTutorial);
    if (s.Version() >= 4) s.AddAny(IsUseSpecialTarget);
    if (s.Version() >= 5) s.AddAny(RaiseCellObjectsEnabled);
}

} // namespace Puzzle::Match3
