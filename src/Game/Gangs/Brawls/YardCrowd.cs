/*
 * Lets the spectators of a brawl react to blows, falls and its end. At the start the children that
 * can play clips become watchers; the brawl's events and a regular look at the player's health
 * then tell them what to feel. Feel only notes a clip and a moment, and Show, run for each watcher
 * in each frame, plays it and afterwards returns him to his resting pose. Shouts go through Call,
 * which keeps them apart in time.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>
/// Those who watch from windows and walls. They are for their own school; but whenever one of theirs falls, one of them has seen
/// enough and waves a red flag for the guests from then on. Whoever is called to the fight comes down.
/// </summary>
public sealed class YardCrowd : Component
{
    private const float BetweenLooks = 0.3f, LongestDelay = 0.9f, Gesture = 2.6f;
    private const double BetweenCalls = 6.0;
    private const string Flag = "guestflag";

    /// <summary>Whose school it is: his people show what they feel as those who fight do.</summary>
    public GangManner? manner;
    public MotionClip? cheer;

    /// <summary>What they call out, when=hit, fall, turn, won.</summary>
    public string calls = "";

    [Inject] private BrawlManager _brawls = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Watcher> _watchers = [];
    private double _calledAt;
    private float _health, _nextLook;

    /// <summary>How many are for the guests.</summary>
    public int GuestsFriends { get; private set; }

    private sealed class Watcher(ClipPlayer body)
    {
        public ClipPlayer Body { get; } = body;

        public bool IsForGuests { get; set; }

        public MotionClip? Feels { get; set; }

        /// <summary>
        /// Used twice over: first the moment when the noted clip may start, then the moment when
        /// the running gesture ends.
        /// </summary>
        public double ShowsAt { get; set; }

        /// <summary>
        /// The suspended resting pose. While it is set a gesture is running, and Feel ignores
        /// anything new.
        /// </summary>
        public SimpleClipPlayer? Pose { get; set; }
    }

    protected override void OnStart()
    {
        foreach (Transform child in Transform.Children)
        {
            if (child.Object.Get<SimpleClipPlayer>() != null && child.Object.Get<ClipPlayer>() is { } body)
            {
                _watchers.Add(new Watcher(body));
            }
        }
    }

    protected override void OnEnable()
    {
        _brawls.EnemyCame += ComeDown;
        _brawls.EnemyDefeated += SeeFall;
        _brawls.BrawlEnded += SeeEnd;
    }

    protected override void OnDisable()
    {
        _brawls.EnemyCame -= ComeDown;
        _brawls.EnemyDefeated -= SeeFall;
        _brawls.BrawlEnded -= SeeEnd;
    }

    protected override void OnFrame()
    {
        for (int i = 0; i < _watchers.Count; i++)
        {
            Show(_watchers[i]);
        }

        _nextLook -= Time.FrameTime;
        // Watchers are shown before this return, so they still cheer once the brawl is no longer
        // active.
        if (_nextLook > 0f || !_brawls.IsBrawlActive)
        {
            return;
        }

        _nextLook = BetweenLooks;
        float health = _players.PlayerManager?.Stats?.CurrentHealth ?? 0f;
        // Health falling from 80 to 65 between two looks gives one reaction, however many blows it
        // took. The value is stored after a rise too, so a later loss is measured from there.
        if (health < _health)
        {
            React(isForGuests: false);
            Call("hit");
        }

        _health = health;
    }

    private void ComeDown(string person)
    {
        if (_watchers.Find(watcher => watcher.Body.Object.Name == person) is { } watcher)
        {
            // He leaves the list before his body is destroyed, so OnFrame no longer tries to show
            // him.
            _watchers.Remove(watcher);
            watcher.Body.Object.Destroy();
        }
    }

    private void SeeFall()
    {
        React(isForGuests: true);
        if (_watchers.Find(static watcher => !watcher.IsForGuests) is { } convinced)
        {
            convinced.IsForGuests = true;
            GuestsFriends++;
            HeldThing.Give(convinced.Body, Flag);
            convinced.Body.Object.Get<SimpleClipPlayer>()?.SetAnimationClip(new ClipTransition(cheer));
            // React has just given him his school's mourning; this replaces it before Show can
            // start it, unless he is in the middle of a gesture.
            Feel(convinced, cheer);
            // More than half must have changed sides: of 5 watchers the second still gives "fall"
            // (4 > 5 fails), the third "turn" (6 > 5).
            Call(GuestsFriends * 2 > _watchers.Count ? "turn" : "fall");
        }
    }

    private void SeeEnd()
    {
        // BrawlEnded is raised for a lost brawl too, and opponents who remain keep the crowd
        // still. The count still holds here, because End raises the event before CleanUp empties
        // the list and drops the config.
        if (_brawls.GetRemainingEnemyCount() == 0)
        {
            _watchers.ForEach(watcher => Feel(watcher, cheer));
            _audio.PlaySFXAtPosition("Cheer", Transform.Position + Transform.Forward * 30f);
            // Forgets the last call, so that a shout of a moment ago doesn't hold back the final
            // one.
            _calledAt = 0.0;
            Call("won");
        }
    }

    /// <summary>Whoever has something to be glad of shows it, and so do the others.</summary>
    private void React(bool isForGuests)
    {
        for (int i = 0; i < _watchers.Count; i++)
        {
            // When the player is hit, those for the school cheer and the guests' friends mourn;
            // when an opponent falls it is the other way round.
            Feel(_watchers[i], _watchers[i].IsForGuests == isForGuests ? cheer : manner?.mourns);
        }
    }

    private void Feel(Watcher watcher, MotionClip? clip)
    {
        if (watcher.Pose == null)
        {
            (watcher.Feels, watcher.ShowsAt) = (clip, Time.Now + Host.ShowChance.Between(0f, LongestDelay));
        }
    }

    private void Show(Watcher watcher)
    {
        if (Time.Now < watcher.ShowsAt)
        {
            return;
        }

        // A clip started at second 10 sets ShowsAt to 12.6. From then on Feels is empty and Pose
        // is set, so the other branch resumes the resting pose.
        if (watcher.Feels is { } clip)
        {
            watcher.Feels = null;
            watcher.Pose = SimpleClipPlayer.Suspend(watcher.Body);
            watcher.Body.Play(new ClipTransition(clip));
            watcher.ShowsAt = Time.Now + Gesture;
        }
        else if (watcher.Pose != null)
        {
            SimpleClipPlayer.GoOn(watcher.Pose);
            watcher.Pose = null;
        }
    }

    private void Call(string moment)
    {
        // The pause begins only when SayFresh returns true; otherwise the next moment may try at
        // once.
        if (Time.Now - _calledAt >= BetweenCalls && _talks.SayFresh(calls, moment))
        {
            _calledAt = Time.Now;
        }
    }
}
