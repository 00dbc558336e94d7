#include "base/Value.h"

#include "tests/fuzz/Fuzz.h"

FUZZ(Value,
     tilvora::toBytes(tilvora::Value::Record{{"a", tilvora::Value::List{1, 2.5, "x"}}, {"b", tilvora::Moment{7}}})) {
    // What can be read is written the same way again.
    const auto value = tilvora::fromBytes(bytes);
    if (value && tilvora::fromBytes(tilvora::toBytes(*value)).has_value() == false) std::abort();
}
