#pragma once

#include "ui_kit/status/pending_request.h"

// Asks the server to let the user into a public group, and tells the user how that went. `answered` gets the
// state: 0 the user is a member, 6 an administrator will decide.
void requestToJoin(quint32 groupId, const QString& remark, PendingRequest& request,
                   PendingRequest::Progress progress, std::function<void(int state)> answered = {});
