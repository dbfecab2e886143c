#pragma once

class LoopbackService;

// What the company has told its people in the days before: announcements, notices, a broadcast, articles,
// mail and an advertisement.
void tellNoticeHistory(LoopbackService& service);
