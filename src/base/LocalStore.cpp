/*
 * Keeps a record of named values in one file, sealed with a head and a checksum. The constructor
 * reads and checks the file and then joins the End phase of the loop. Changes just set a flag; the
 * turn at the end of the phase order writes the whole record at once, and the destructor writes
 * what is left. After a failed write the loop rests until the next change clears the failure.
 */
#include "base/LocalStore.h"

#include <cerrno>
#include <cstdint>
#include <cstring>

#include "base/Errors.h"
#include "base/Files.h"

namespace tilvora {

namespace {

constexpr std::string_view HEAD = "TILVORA-STORE-1\n";

// Xor takes in a byte and the multiplication, wrapping at 64 bits, spreads it, so the order of the
// bytes matters too.
uint64_t checksum(std::string_view bytes) {
    uint64_t sum = 0xcbf29ce484222325;
    for (const char c : bytes) sum = (sum ^ static_cast<unsigned char>(c)) * 0x100000001b3;
    return sum;
}

std::string sealed(std::string_view content) {
    std::string bytes(HEAD);
    uint64_t sum = checksum(content);
    // Lowest byte first, whatever the byte order of the machine: a sum ending in 0x0102 is stored
    // as 02 01 and so on.
    for (int i = 0; i < 8; ++i, sum >>= 8) bytes += static_cast<char>(sum);
    return bytes.append(content);
}

std::optional<Value> opened(std::string_view bytes) {
    // The head has 16 bytes and the sum 8, so content begins at byte 24.
    if (bytes.size() < HEAD.size() + 8) return std::nullopt;
    const std::string_view content = bytes.substr(HEAD.size() + 8);
    // Sealing the content again checks head and sum in one comparison.
    if (bytes != sealed(content)) return std::nullopt;
    std::optional<Value> value = fromBytes(content);
    // Anything but a record is refused here, because all() and record() dereference the result of
    // get unchecked.
    return value && value->get<Value::Record>() ? value : std::nullopt;
}

}  // namespace

LocalStore::LocalStore(std::string name) : _file(std::move(name) + ".store") {
    const std::optional<std::string> bytes = files().readStored(_file);
    if (!bytes) {
        // An absent file is an ordinary first run; one that is there but gives no bytes must not
        // be overwritten.
        _isUnreadable = !files().isAbsent(_file);
    } else if (std::optional<Value> values = opened(*bytes)) {
        _values = std::move(*values);
    } else {
        _wasDamaged = true;
        // If the damaged file can't be moved aside, saving is blocked, or the next write would
        // replace it.
        _isUnreadable = !files().keepAside(_file);
        noteTrouble("is damaged" + std::string(_isUnreadable ? "" : ": it is kept aside, and a new one begins"));
    }
    if (_isUnreadable) noteTrouble("can't be read: it stays as it is, and this run keeps nothing");
    loop().join(Phase::End, this);
}

LocalStore::~LocalStore() {
    save();
    loop().leave(this);
}

const Value* LocalStore::find(std::string_view key) const {
    const auto found = all().find(key);
    return found == all().end() ? nullptr : &found->second;
}

void LocalStore::set(std::string_view key, Value value) {
    record().insert_or_assign(std::string(key), std::move(value));
    _isChanged = true;
    // A new change earns a new attempt, even after a refusal.
    _hasFailed = false;
}

void LocalStore::erase(std::string_view key) {
    const auto found = record().find(key);
    if (found == record().end()) return;
    record().erase(found);
    _isChanged = true;
    _hasFailed = false;
}

void LocalStore::turn() {
    // Sent once per failure: the flag set by save keeps later turns quiet until something changes
    // again.
    if (!_hasFailed && !save()) send(SAVE_FAILED);
}

bool LocalStore::save() {
    if (!_isChanged) return true;
    // The unreadable case is asked first, so the file isn't touched then.
    _hasFailed = _isUnreadable || !files().store(_file, sealed(toBytes(_values)));
    _isChanged = _hasFailed;
    if (_hasFailed && !_isUnreadable) {
        const std::string reason = std::strerror(errno);
        noteTrouble("can't be written, and what changes is lost when this run ends: " + reason);
    }
    return !_hasFailed;
}

void LocalStore::noteTrouble(const std::string& what) const {
    errors().noteTrouble(files().storageDirectory() + "/" + _file + " " + what);
}

}  // namespace tilvora
