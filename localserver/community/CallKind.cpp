/*
 * Builds the document that refuses a call, with the reason under "Message".
 */
#include "localserver/community/CallKind.h"

#include "base/Xml.h"

namespace tilvora::localserver {

std::string errorReply(const std::string& message) {
    return Xml("Error").addText("Type", "service").addText("Message", message).write();
}

}  // namespace tilvora::localserver
