#include "base/TypeKey.h"

namespace Base::Detail {

int NextInterfaceNumber() {
    static int last = 0;
    return last++;
}

} // namespace Base::Detail
