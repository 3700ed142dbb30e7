/*
 * Builds a note chart from a clip's samples. The sound is mixed to one channel and cut into
 * overlapping frames, and each frame's spectrum is split into one band per lane. MeasureGrowth
 * records how much each band gained, PickOnsets turns its peaks into times, and Generate filters
 * them by padding and gap. The lanes are then merged by time, thinned by EnforceMinGap and given
 * holds by ApplyHoldNotes; both of these need notes sorted by time.
 */
using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Minigames.Songs;

/// <summary>
/// Finds the strokes of a song in its sound: wherever a band of pitches suddenly grows louder than just before. The deepest
/// band is the first lane. The same song always gives the same notes.
/// </summary>
public static class RhythmBeatmapGenerator
{
    private const int LeastFrame = 64;

    /// <returns>The notes by their time; none for a song that can't be read or in which nothing strikes.</returns>
    public static List<RhythmNoteData> Generate(SoundClip? clip, RhythmGameSO? cfg, Log? log = null)
    {
        if (clip == null || cfg == null)
        {
            return [];
        }

        if (clip.IsStreamed)
        {
            log?.Error($"[RhythmBeatmapGenerator] Sampel '{clip.Name}' tidak bisa dibaca karena klipnya di-stream. Klip harus dimuat utuh agar ketukannya terdeteksi; chart tetap kosong.");
            return [];
        }

        // The samples of all channels lie interleaved, so the buffer holds frames times channels.
        float[] samples = new float[clip.Frames * clip.Channels];
        return clip.GetSamples(samples) ? Generate(ToMono(samples, clip.Channels), clip.Rate, cfg) : [];
    }

    public static List<RhythmNoteData> Generate(float[] mono, int rate, RhythmGameSO cfg)
    {
        int size = LeastFrame;
        // FFT needs a power of two, so the configured size is rounded up: 1000 becomes 1024, and
        // anything up to 64 becomes 64.
        while (size < cfg.fftSize)
        {
            size *= 2;
        }

        // Frames overlap by half, so a stroke's time is known to half a frame.
        int hop = size / 2;
        float hopTime = (float)hop / rate, length = (float)((double)mono.Length / rate);
        float[][] flux = MeasureGrowth(mono, size, BuildLogBandEdges(size, Math.Max(1, cfg.laneCount)));
        List<RhythmNoteData> notes = [];
        // Lanes are added from the lowest up, and OrderBy is stable, so notes of equal time keep
        // that order.
        for (int lane = 0; lane < flux.Length; lane++)
        {
            float last = float.NegativeInfinity;
            foreach (float time in PickOnsets(flux[lane], hopTime, cfg))
            {
                // Padding and gap are tested on the detected time; noteTimeOffset is added only to
                // the stored note. The gap counts from the last note kept in this lane.
                if (time >= cfg.startPadding && time <= length - cfg.endPadding && time - last >= cfg.minNoteGapPerLane)
                {
                    notes.Add(new RhythmNoteData(time + cfg.noteTimeOffset, lane));
                    last = time;
                }
            }
        }

        // Among strokes of the same moment the deepest drum comes first.
        return ApplyHoldNotes(EnforceMinGap([.. notes.OrderBy(static note => note.time)], cfg.minNoteGap), cfg);
    }

    /// <summary>Drops whatever follows the note before it too closely, in whichever lane.</summary>
    internal static List<RhythmNoteData> EnforceMinGap(List<RhythmNoteData> notes, float minGap)
    {
        float last = float.NegativeInfinity;
        // The gap is measured from the last note kept, not the last one seen: with 0.1, times 0,
        // 0.06 and 0.12 leave 0 and 0.12. FindAll goes through the list in order, which the
        // captured time relies on.
        return minGap <= 0f ? notes : notes.FindAll(note =>
        {
            bool stays = note.time - last >= minGap;
            last = stays ? note.time : last;
            return stays;
        });
    }

    /// <summary>Where a drum rests for long after a stroke, the stroke is held, and nothing else comes meanwhile.</summary>
    internal static List<RhythmNoteData> ApplyHoldNotes(List<RhythmNoteData> notes, RhythmGameSO cfg)
    {
        if (!cfg.enableHoldNotes || cfg.maxHoldDuration <= 0f)
        {
            return notes;
        }

        // When the latest hold given here ends; the next may start only minGapBetweenHolds later.
        float end = float.NegativeInfinity;
        for (int i = 0; i < notes.Count; i++)
        {
            RhythmNoteData note = notes[i];
            int next = notes.FindIndex(i + 1, other => other.lane == note.lane);
            // The last note of a lane has no successor to measure a rest by, so it never becomes a
            // hold here.
            if (note.holdDuration > 0f || end + cfg.minGapBetweenHolds > note.time || next < 0)
            {
                continue;
            }

            // The hold ends holdReleaseMargin before the lane's next note, and at most
            // maxHoldDuration long: a gap of 2 with margin 0.2 and maximum 1.5 gives 1.5.
            float gap = notes[next].time - note.time, duration = MathF.Min(gap - cfg.holdReleaseMargin, cfg.maxHoldDuration);
            if (gap >= cfg.holdActivationGap && duration >= cfg.minHoldDuration)
            {
                // This writes into the list that was passed in; only the second pass makes a new
                // one.
                notes[i] = note with { holdDuration = duration };
                end = note.time + duration;
            }
        }

        // Second pass, over every lane: a hold at 4 lasting 1.5 removes all later notes up to and
        // including 5.5. A removed note blocks nothing itself.
        float blockedUntil = float.NegativeInfinity;
        return notes.FindAll(note =>
        {
            bool stays = note.time > blockedUntil;
            blockedUntil = stays && note.holdDuration > 0f ? note.time + note.holdDuration : blockedUntil;
            return stays;
        });
    }

    /// <summary>The borders between bands, as bins of the spectrum; each band is about as many octaves wide.</summary>
    internal static int[] BuildLogBandEdges(int size, int bands)
    {
        int half = size / 2;
        // Edge i is about half to the power i / bands. A size of 1024 with 3 bands gives 1, 8, 64
        // and 512. Starting at bin 1 leaves out the constant part of the sound.
        float octaves = MathF.Log(Math.Max(half, bands + 1));
        int[] edges = new int[bands + 1];
        for (int i = 0; i <= bands; i++)
        {
            edges[i] = Math.Min(half, Math.Max(1, (int)Math.Round((double)MathF.Exp(octaves * i / bands))));
            // Low edges can round to the same bin. For size 64 and 8 bands the raw edges begin 1,
            // 2, 2, 4, and the third is pushed up to 3. At the cap of half, a band may stay empty
            // and then never grows.
            if (i > 0 && edges[i] <= edges[i - 1])
            {
                edges[i] = Math.Min(half, edges[i - 1] + 1);
            }
        }

        return edges;
    }

    /// <summary>Turns a stretch of sound into its spectrum, in place.</summary>
    internal static void FFT(float[] re, float[] im)
    {
        // The length must be a power of two, and both arrays equally long.
        int n = re.Length;
        // Puts the values into bit-reversed order, which the loops below expect; j counts upwards
        // with its bits mirrored. For 8 values, 1 swaps with 4 and 3 with 6, and i < j keeps a
        // pair from being swapped back.
        for (int i = 1, j = 0; i < n; i++)
        {
            int bit = n >> 1;
            for (; (j & bit) != 0; bit >>= 1)
            {
                j ^= bit;
            }

            j |= bit;
            if (i < j)
            {
                (re[i], re[j]) = (re[j], re[i]);
                (im[i], im[j]) = (im[j], im[i]);
            }
        }

        // Joins spectra of half the length into whole ones, doubling until one spans the array.
        // The result isn't scaled by n.
        for (int length = 2; length <= n; length *= 2)
        {
            float angle = -2f * MathF.PI / length;
            (float stepIm, float stepRe) = MathF.SinCos(angle);
            for (int start = 0; start < n; start += length)
            {
                float turnRe = 1f, turnIm = 0f;
                for (int a = start, b = start + length / 2; b < start + length; a++, b++)
                {
                    // Both parts are worked out before re[b] and im[b] are overwritten, and b is
                    // written before a because it needs the old a.
                    float oddRe = re[b] * turnRe - im[b] * turnIm, oddIm = re[b] * turnIm + im[b] * turnRe;
                    (re[b], im[b]) = (re[a] - oddRe, im[a] - oddIm);
                    (re[a], im[a]) = (re[a] + oddRe, im[a] + oddIm);
                    (turnRe, turnIm) = (turnRe * stepRe - turnIm * stepIm, turnRe * stepIm + turnIm * stepRe);
                }
            }
        }
    }

    private static float[] ToMono(float[] samples, int channels)
    {
        // A single channel is handed back as the same array, not a copy.
        if (channels < 2)
        {
            return samples;
        }

        float[] mono = new float[samples.Length / channels];
        for (int i = 0; i < mono.Length; i++)
        {
            float sum = 0f;
            for (int channel = 0; channel < channels; channel++)
            {
                sum += samples[i * channels + channel];
            }

            mono[i] = sum / channels;
        }

        return mono;
    }

    private static float[] BuildHannWindow(int size)
    {
        float[] window = new float[size];
        for (int i = 0; i < size; i++)
        {
            // Fades each frame to zero at both ends, so that the cut itself doesn't spread
            // loudness over the other bins.
            window[i] = 0.5f * (1f - MathF.Cos(2f * MathF.PI * i / (size - 1)));
        }

        return window;
    }

    /// <summary>How much louder each band is in each frame than in the one before.</summary>
    private static float[][] MeasureGrowth(float[] mono, int size, int[] edges)
    {
        // Only whole frames count: 1000 samples at size 256 give 6, and the last 104 samples go
        // unread. A sound shorter than one frame gives none, hence no notes.
        int hop = size / 2, frames = mono.Length >= size ? (mono.Length - size) / hop + 1 : 0;
        float[][] flux = [.. edges.Skip(1).Select(_ => new float[frames])];
        float[] window = BuildHannWindow(size), re = new float[size], im = new float[size], before = new float[hop];
        for (int frame = 0; frame < frames; frame++)
        {
            for (int i = 0; i < size; i++)
            {
                re[i] = mono[frame * hop + i] * window[i];
            }

            // FFT left the previous frame's result here, and the input has no imaginary part.
            Array.Clear(im);
            FFT(re, im);
            for (int band = 0; band < flux.Length; band++)
            {
                float growth = 0f;
                for (int bin = edges[band]; bin < edges[band + 1]; bin++)
                {
                    float loud = MathF.Sqrt(re[bin] * re[bin] + im[bin] * im[bin]);
                    // Only gains are summed, so a bin that fades can't cancel one that grows. The
                    // new loudness is stored either way.
                    growth += MathF.Max(0f, loud - before[bin]);
                    before[bin] = loud;
                }

                // The first frame has nothing before it, and its whole loudness would pass for
                // growth.
                flux[band][frame] = frame == 0 ? 0f : growth;
            }
        }

        return flux;
    }

    /// <summary>The times at which a band grows most, and far more than around them.</summary>
    private static IEnumerable<float> PickOnsets(float[] flux, float hopTime, RhythmGameSO cfg)
    {
        // Frames on each side of a peak, at least one: a window of 0.5 s with a hop of 0.01 s
        // gives 50.
        int around = Math.Max(1, (int)MathF.Round(cfg.thresholdWindowSec / hopTime));
        for (int i = 0; i < flux.Length; i++)
        {
            // Equal neighbours both pass as peaks, and silence never does, since the growth must
            // be above 0.
            bool isPeak = flux[i] > 0f && (i == 0 || flux[i] >= flux[i - 1]) && (i == flux.Length - 1 || flux[i] >= flux[i + 1]);
            if (isPeak && flux[i] > MovingAverage(flux, i, around) * cfg.onsetSensitivity)
            {
                yield return i * hopTime;
            }
        }
    }

    private static float MovingAverage(float[] flux, int middle, int around)
    {
        // Near the ends the window is cut short and divided by the frames it really holds, the
        // middle one included.
        int from = Math.Max(0, middle - around), to = Math.Min(flux.Length - 1, middle + around);
        float sum = 0f;
        for (int i = from; i <= to; i++)
        {
            sum += flux[i];
        }

        return sum / (to - from + 1);
    }
}
