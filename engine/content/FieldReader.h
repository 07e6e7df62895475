#pragma once

#include "engine/content/JsonFields.h"

#include <set>

namespace Engine {

class AssetType;
class ReferenceType;

/// Limits from the marks of a field that hold for its value.
struct FieldLimits {
    double maxEntries = JsonReading().maxEntries; // of a list or map from a server
    bool hasRange = false; // an enum then accepts all numbers in the range, with a name or without
};

/// Fills described fields from JSON, and collects the errors.
class FieldReader {
public:
    explicit FieldReader(const JsonReading& options = {}) : options(options) {}
    virtual ~FieldReader() = default;

    void Read(const Json& json, const Base::FieldType& type, void* field, const FieldLimits& limits = {});

    /// The place of each error is the line, if known, and the path of the field.
    std::vector<Base::Error> errors;

protected:
    void Fail(const Json& json, std::string text) { errors.push_back(ErrorAt(json, text)); }

    virtual void ReadReference(const Json& json, const ReferenceType& type, void* field);
    virtual void ReadAsset(const Json& json, const AssetType& type, void* field);
    /// Called for a field that the JSON does not mention.
    virtual void OnMissing(const Json& record, const char* name, const Base::FieldType& type, void* field,
                           const Base::FieldMarks& marks);

private:
    class PathPart;

    Base::Error ErrorAt(const Json& json, const std::string& text) const;
    void ReadRecord(const Json& json, const Base::RecordType& type, void* record);
    void ReadInRange(const Json& json, const Base::FieldType& type, void* field, const Base::FieldMarks& marks);
    void ReadNumber(const Json& json, const Base::NumberType& type, void* field, bool hasRange);
    void ReadReals(const Json& json, Base::FieldKind kind, float* reals);
    void ReadColor(const Json& json, Base::Color& color);
    void ReadCurve(const Json& json, Base::Curve& curve);
    void ReadGradient(const Json& json, Base::Gradient& gradient);
    bool CheckLength(const Json& json, std::size_t size, double maxEntries);
    void ReadList(const Json& json, const Base::ListType& type, void* list, double maxEntries);
    void ReadMap(const Json& json, const Base::MapType& type, void* map, double maxEntries);
    void ReadHolder(const Json& json, const Base::HolderType& type, void* holder, const FieldLimits& limits);
    const Json* FindMember(const Json& json, std::string_view name) const;

    const JsonReading options;
    const PathPart* path = nullptr;
    std::set<std::string> loggedUnknownNames;
};

} // namespace Engine
