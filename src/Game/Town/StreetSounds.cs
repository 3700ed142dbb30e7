/*
 * Runs the sounds of town and rooms from a list of places. OnWake sorts them once: music only into
 * a list, the others into voices with a source of their own. Each frame OnFrame hands the music of
 * the nearest fitting corner to AudioManager, then fades loops through Go and starts single sounds
 * when their pause is over. IsHere decides for both whether a place belongs to the current scene.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Town;

/// <summary>Lets the player hear where in town he is, and in which room. Behind a door the street falls silent.</summary>
public sealed class StreetSounds : Component
{
    private const float FadeSeconds = 4f;

    /// <summary>So much farther than he came he must go before the music of a corner ends: nobody walks in and out of it.</summary>
    private const float MusicStays = 1.3f;

    /// <summary>
    /// Read only in OnWake, so it must be set before that; null leaves nothing to hear.
    /// </summary>
    public TownSounds? sounds;

    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private TownLamps _lamps = null!;
    [Inject] private Weather _weather = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Voice> _voices = [];
    private readonly List<TownSounds.Place> _music = [];
    private SceneSO? _place;
    private bool _isTown;

    private sealed class Voice(TownSounds.Place place, SoundClip[] clips, SoundSource source)
    {
        public readonly TownSounds.Place Place = place;
        public readonly SoundClip[] Clips = clips;
        public readonly SoundSource Source = source;
        public float Share;
        /// <summary>
        /// Zero until the place is first heard, which OnFrame takes as the sign of a newcomer.
        /// </summary>
        public double Next;
    }

    protected override void OnWake()
    {
        foreach (TownSounds.Place place in sounds?.places ?? [])
        {
            // Recordings that couldn't be found were told when the places were read.
            SoundClip[] clips = [.. place.clip.OfType<SoundClip>()];
            if (clips.Length == 0)
            {
                continue;
            }

            if (place.isMusic)
            {
                _music.Add(place);
                continue;
            }

            SoundSource source = World.Create("Sound", Transform).Add<SoundSource>();
            // A place without points along it has no position: it is heard at any distance,
            // wherever its scene, hours and rain allow.
            source.IsPlaced = place.along.Length > 0;
            source.MinDistance = place.fullTo;
            source.MaxDistance = place.until;
            source.Loop = place.IsLoop;
            _voices.Add(new Voice(place, clips, source));
        }
    }

    protected override void OnFrame()
    {
        if (_place != _game.CurrentScene)
        {
            _place = _game.CurrentScene;
            _isTown = _place != null && _town.Has(_place.sceneName);
        }

        float hour = _time.CurrentTime;
        Vector3 ears = Host.Sound.Listener?.Transform.Position ?? Vector3.Zero;
        _audio.Corner = MusicAt(ears, hour);
        foreach (Voice voice in _voices)
        {
            TownSounds.Place place = voice.Place;
            Vector3 from = place.NearestTo(ears);
            bool isHeard = IsHere(place) && (!place.isRain || _weather.IsRaining) && new OpeningHours(place.opens, place.closes).IsOpenAt(hour)
                && (place.along.Length == 0 || Vector3.DistanceSquared(from, ears) < place.until * place.until);
            if (place.IsLoop)
            {
                Go(voice, from, isHeard);
            }
            else if (isHeard && Time.Now >= voice.Next)
            {
                // Nothing greets whoever comes by for the first time.
                bool isNew = voice.Next == 0.0;
                // With a pause of 20 to 40, the first time only sets a silent wait of 0 to 10;
                // after that it sounds and waits 20 to 40. Out of earshot the time runs on, so who
                // returns late may hear it at once.
                voice.Next = Time.Now + (isNew ? Host.ShowChance.Between(0f, place.pause.X * 0.5f) : Host.ShowChance.Between(place.pause.X, place.pause.Y));
                if (!isNew)
                {
                    voice.Source.Transform.Position = from;
                    Play(voice, 1f);
                }
            }
        }
    }

    private bool IsHere(TownSounds.Place place) => !_game.IsLoading && (place.scenes.Count > 0 ? place.scenes.Contains(_place?.sceneName ?? "") : _isTown);

    /// <summary>The first that is near and open.</summary>
    private SoundClip? MusicAt(Vector3 ears, float hour)
    {
        foreach (TownSounds.Place place in _music)
        {
            // Corner still holds last frame's choice here. With until at 20, music starts within
            // 20 and lasts to 26. Earlier places in the list win where two overlap.
            float reach = place.clip[0] == _audio.Corner ? place.until * MusicStays : place.until;
            if (IsHere(place) && new OpeningHours(place.opens, place.closes).IsOpenAt(hour) && Vector3.DistanceSquared(place.NearestTo(ears), ears) < reach * reach)
            {
                return place.clip[0];
            }
        }

        return null;
    }

    private void Go(Voice voice, Vector3 from, bool isHeard)
    {
        // A quarter of the full share a second, so a loop fades in or out over 4 seconds and stops
        // its source only at zero.
        voice.Share = Maths.MoveToward(voice.Share, isHeard ? 1f : 0f, Time.FrameTime / FadeSeconds);
        if (voice.Share <= 0f)
        {
            if (voice.Source.IsPlaying)
            {
                voice.Source.Stop();
            }

            return;
        }

        voice.Source.Transform.Position = from;
        voice.Source.Volume = voice.Place.volume * voice.Share * (1f - _lamps.Hush);
        if (!voice.Source.IsPlaying)
        {
            Play(voice, voice.Share);
        }
    }

    private void Play(Voice voice, float share)
    {
        voice.Source.Clip = Host.Sound.Pick(voice.Clips);
        // Hush takes its part of the volume: 0.8 at share 0.5 and hush 0.25 gives 0.3. Go renews
        // this for loops in each frame; a single sound keeps what it started with.
        voice.Source.Volume = voice.Place.volume * share * (1f - _lamps.Hush);
        voice.Source.Play();
    }
}
