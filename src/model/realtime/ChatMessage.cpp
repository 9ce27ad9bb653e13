/*
 * Registers a chat message's fields and marks its text as never null in JSON.
 */
#include "model/realtime/ChatMessage.h"

FIELDS(ChatMessage, SenderDisplayName, Role, PortraitId, TitleId, MessageType, Message)
NEVER_NULL_IN_JSON(ChatMessage, Message)
