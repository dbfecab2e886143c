#pragma once

// Inside the failure block of a request, on the main thread.
namespace failed_request {

// Whether the server may have it all the same: it has left, and nothing came back.
bool mayHaveArrived();

}  // namespace failed_request
