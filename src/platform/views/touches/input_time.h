#pragma once

class QInputEvent;

// The uptime at which the user pressed or moved. A program that was busy meets late and all at once what he
// did meanwhile, and the halves of a double click must not look like two clicks then.
double inputTime(const QInputEvent& event);
