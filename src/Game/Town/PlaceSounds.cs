/*
 * Makes one sound source for each place that has clips, then sets them again every frame from the
 * hour and the player's position. Within its hours and reach a source moves to the point of its
 * line nearest the player. Places with a positive "every" go through Call, which plays single
 * clips with pauses between them; the others go through GoOn, which fades a loop in and out. What
 * has to last between frames, the wait and the fade, is kept in Voice.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>Lets the town's places sound for whoever is near. Each sound comes from the point of its line that lies nearest.</summary>
public sealed class PlaceSounds : Component
{
    private const float FadeSeconds = 1.5f, FullShare = 0.15f;

    /// <summary>Calls come between so much earlier and so much later than written.</summary>
    private const float Unevenness = 0.4f;

    [MustBeSet] public TownSounds? sounds;

    [Inject] private IPlayerService? _playerService = null;
    [Inject] private TimeRegistry? _timeRegistry = null;

    private Voice[] _voices = [];

    /// <summary>The clips that are playing now.</summary>
    public IEnumerable<SoundClip> Heard => _voices.Where(voice => voice.Source is { IsPlaying: true, Clip: not null }).Select(voice => voice.Source.Clip!);

    /// <summary>
    /// Places without clips are left out here, because MakeVoice takes the first clip unasked.
    /// </summary>
    protected override void OnWake() => _voices = [.. (sounds?.places ?? []).Where(place => place.clips.Length > 0).Select(MakeVoice)];

    protected override void OnFrame()
    {
        // Without a player the sounds break off with no fade. Share stays as it was, so a loop
        // that was up comes back at that strength.
        if (_playerService?.PlayerTransform is not { } player)
        {
            foreach (Voice voice in _voices)
            {
                voice.Source.Stop();
            }

            return;
        }

        float hour = _timeRegistry?.CurrentTime ?? 12f;
        foreach (Voice voice in _voices)
        {
            Vector3 nearest = Nearest(voice.Place.line, player.Position);
            // Hours may run over midnight: from 22 to 6 is open at 23 and at 5, but not at 12.
            bool isHeard = new OpeningHours(voice.Place.from, voice.Place.to).IsOpenAt(hour) && Vector3.Distance(nearest, player.Position) < voice.Place.reach;
            // Out of reach or hours the source stays where it last was, so a loop fades out from
            // there.
            if (isHeard)
            {
                voice.Source.Transform.Position = nearest;
            }

            if (voice.Place.every > 0f)
            {
                Call(voice, isHeard);
            }
            else
            {
                GoOn(voice, isHeard);
            }
        }
    }

    private Voice MakeVoice(TownSounds.Place place)
    {
        SoundSource source = World.Create("Place sound", Transform).Add<SoundSource>();
        source.IsPlaced = true;
        source.MaxDistance = place.reach;
        source.MinDistance = place.reach * FullShare;
        source.Loop = place.every <= 0f;
        source.Clip = place.clips[0];
        // A random first wait keeps places with the same interval from calling together.
        return new Voice(place, source) { Wait = Host.ShowChance.Between(0f, place.every) };
    }

    private void Call(Voice voice, bool isHeard)
    {
        // The wait also runs down while nobody is near, so whoever arrives after it has run out
        // hears a call at once. A call already begun isn't cut off when he leaves.
        voice.Wait -= Time.FrameTime;
        if (isHeard && voice.Wait <= 0f)
        {
            voice.Source.Clip = Host.ShowChance.Pick(voice.Place.clips);
            voice.Source.Volume = voice.Place.volume;
            voice.Source.Play();
            // An interval of 10 seconds gives waits between 6 and 14.
            voice.Wait = voice.Place.every * Host.ShowChance.Between(1f - Unevenness, 1f + Unevenness);
        }
    }

    private void GoOn(Voice voice, bool isHeard)
    {
        voice.Share = Math.Clamp(voice.Share + (isHeard ? 1f : -1f) * Time.FrameTime / FadeSeconds, 0f, 1f);
        // Set before Play, so that a loop starts at its faded volume.
        voice.Source.Volume = voice.Place.volume * voice.Share;
        if (voice.Share > 0f && !voice.Source.IsPlaying)
        {
            voice.Source.Play();
        }
        else if (voice.Share <= 0f && voice.Source.IsPlaying)
        {
            voice.Source.Stop();
        }
    }

    /// <summary>
    /// Drops a perpendicular on each stretch and keeps the closest point. On a stretch from (0,0,0)
    /// to (10,0,0), a listener at (4,0,3) gives t = 40 / 100 = 0.4 and so (4,0,0). The line needs
    /// at least one point; the 0.01 prevents a division by zero where two points coincide.
    /// </summary>
    private static Vector3 Nearest(Vector3[] line, Vector3 to)
    {
        Vector3 best = line[0];
        for (int i = 1; i < line.Length; i++)
        {
            Vector3 along = line[i] - line[i - 1];
            float t = Math.Clamp(Vector3.Dot(to - line[i - 1], along) / MathF.Max(0.01f, along.LengthSquared()), 0f, 1f);
            Vector3 point = line[i - 1] + along * t;
            if (Vector3.DistanceSquared(point, to) < Vector3.DistanceSquared(best, to))
            {
                best = point;
            }
        }

        return best;
    }

    private sealed class Voice(TownSounds.Place place, SoundSource source)
    {
        public readonly TownSounds.Place Place = place;
        public readonly SoundSource Source = source;

        /// <summary>Seconds to the next call.</summary>
        public float Wait;

        /// <summary>How far a lasting sound has come up.</summary>
        public float Share;
    }
}
