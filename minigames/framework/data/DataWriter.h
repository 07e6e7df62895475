#pragma once

#include "base/Math.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Base {
class DateTime;
}

namespace QuonMinigames {

class DataReader;
class DataWriter;

/// Something that writes and reads itself, in a fixed order.
class IDataObject {
public:
    virtual void Read(DataReader& reader) = 0;
    virtual void Write(DataWriter& writer) const = 0;

protected:
    ~IDataObject() = default;
};

/// Appends values to a row of bytes. Nothing is said about them there: whoever reads must do so in the same order. What
/// has several bytes begins with the lowest one.
class DataWriter {
public:
    const std::vector<std::uint8_t>& Data() const { return data; }
    /// Two digits for each byte: "0A".
    std::string ConvertToHexString() const;

    /// As they are, without a count.
    void AddBytes(std::span<const std::uint8_t> bytes) { data.insert(data.end(), bytes.begin(), bytes.end()); }

    void Add(bool value) { data.push_back(value ? 1 : 0); }
    void Add(std::uint8_t value) { data.push_back(value); }
    void Add(std::int32_t value) { AddWhole(static_cast<std::uint32_t>(value), 4); }
    void Add(std::uint32_t value) { AddWhole(value, 4); }
    void Add(std::int16_t value) { AddWhole(static_cast<std::uint16_t>(value), 2); }
    void Add(std::uint16_t value) { AddWhole(value, 2); }
    void Add(float value);
    void Add(Base::Vector2 v) { AddAll(v.x, v.y); }
    void Add(Base::Vector3 v) { AddAll(v.x, v.y, v.z); }
    void Add(Base::Vector4 v) { AddAll(v.x, v.y, v.z, v.w); }
    void Add(Base::Quaternion q) { AddAll(q.x, q.y, q.z, q.w); }
    /// Without parts of a second.
    void Add(const Base::DateTime& time);
    /// One byte a letter: throws for those that have none, and writes nothing then.
    void Add(const std::string& text);
    void Add(const IDataObject& object) { object.Write(*this); }
    /// With its length.
    void Add(const DataWriter& nested);

    template <class T>
    void Add(const std::vector<T>& list) {
        Add(static_cast<std::int32_t>(list.size()));
        for (const T& entry : list) Add(entry);
    }
    /// A list or a text that may be missing.
    template <class T>
    void Add(const std::optional<T>& value) {
        if (value)
            Add(*value);
        else
            Add(std::int32_t(-1));
    }

private:
    template <class... T>
    void AddAll(T... values) {
        (Add(values), ...);
    }
    void AddWhole(std::uint32_t value, int bytes);

    std::vector<std::uint8_t> data;
};

} // namespace QuonMinigames
