#pragma once

class LoopbackService;

// Five weeks of the company's feed, with pictures and covers. From then on colleagues who have no client also
// like and answer what is posted.
void tellFeedHistory(LoopbackService& service);
