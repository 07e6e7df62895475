#pragma once

// std::function alone. The whole of <functional> takes half a second to compile, and nearly every file needs the one.
#if __has_include(<bits/std_function.h>)
#    include <bits/std_function.h>
#else
#    include <functional>
#endif
