#pragma once

#include "base/DateTime.h"
#include "serializer/Serializer.h"

#include <stdexcept>

namespace OrderedSerializer {

/// Stores dates as fields of records. A local date is stored as a moment, and read in the time zone of the device.
template <>
struct SerializerExtension<Base::DateTime> {
    static void Add(IOrderedSerializer& s, Base::DateTime& value) {
        std::int64_t stored = value.ToBinary();
        s.Add(stored);
        if (s.IsWriter()) return;
        const auto date = Base::DateTime::FromBinary(stored);
        if (!date) throw std::out_of_range("There is no such date");
        value = *date;
    }
};

} // namespace OrderedSerializer
