using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// Somebody runs from door to door and drops a letter before each. A few seconds later its owner bends down for it, unless the
/// player has been there before him, and reads it aloud: then the player has to take it out of his hands. Calls: when=runs, caught,
/// a number for each letter that the player has read first, the same with late before it for its owner, and back for whoever takes it
/// from him.
/// </summary>
public sealed class Courier : StepPart
{
    private const float TurnSpeed = 500f, Drops = 0.25f, Bends = 1.1f, Gone = 30f;

    /// <summary>How wide the ground is from which the player picks one up. Whoever sees him come, from so near, takes that many times as long.</summary>
    private const float Reach = 2.8f, SeesHimWithin = 7f, Hesitates = 3f;

    [MustBeSet] public ClipPlayer? runner;

    /// <summary>Where he runs in the end.</summary>
    [MustBeSet] public Transform? away;
    public List<CourierDoor> doors = [];
    public float speed = 5.5f;

    /// <summary>How near one has to come before he sets off, and after how many seconds an owner comes for his letter.</summary>
    public float waitsFor = 11f;
    public float comesAfter = 6f;
    public string prompt = "PICK_LETTER";

    /// <summary>The same once somebody else has read it.</summary>
    public string promptLate = "TAKE_LETTER";
    public string letter = "letter";

    /// <summary>What the player does to pick one up.</summary>
    public ClipTransition? picksUp;

    /// <summary>The flag for whoever has let one be read.</summary>
    public string flag = "";

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private DialogueNotices _notices = null!;

    private Footpath _way = null!;
    private Vector3 _home;
    private float _stands;
    private int _next;
    private bool _runs, _isCaught;

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>How many have been read by the wrong one.</summary>
    public int Late { get; private set; }

    public override bool MayLeave => !IsPlayerWithin(Gone);

    public override Transform? Target => doors.Find(static door => door.IsLying)?.Spot!.Transform ?? runner!.Transform;

    private bool IsOver => doors.TrueForAll(static door => door.IsDone);

    protected override void OnWake()
    {
        _way = new Footpath(runner!, TurnSpeed);
        _home = runner!.Transform.Position;
    }

    protected override void OnStart()
    {
        runner!.Play(Host.Animation.ClipOf("idle"));
        for (int i = 0; i < doors.Count; i++)
        {
            CourierDoor door = doors[i];
            int number = i + 1;
            door.letter!.Object.SetActive(door.IsLying);
            door.owner!.Play(door.rest);
            door.Spot = Interactable.Place<AskedSpot>(Object.Scene!, $"Letter {number}", door.letter.Position, 0f, spot => (spot.IsUrgent, spot.Asked) = (true, () => Read(door, number)), Reach);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if ((!Step.IsOpen && !_isCaught) || _notices.Running != null)
        {
            return;
        }

        if (!_runs && IsNear(runner!.Transform.Position, waitsFor))
        {
            _runs = true;
            Say("runs");
            SetOut();
        }

        if (_runs)
        {
            Go();
        }

        for (int i = 0; i < doors.Count; i++)
        {
            if (doors[i] is { IsLying: true, Owned: null } door)
            {
                ComeOut(door, i + 1);
            }
        }
    }

    protected override void OnDestroy()
    {
        foreach (CourierDoor door in doors)
        {
            if (door.Spot.IsAlive())
            {
                door.Spot.Object.Destroy();
            }
        }
    }

    private protected override void OnRestored(int done)
    {
        for (int i = 0; i < Math.Min(done, doors.Count); i++)
        {
            doors[i].IsDone = true;
        }

        _next = done;
    }

    private protected override void OnInterrupted()
    {
        _way.Clear();
        runner!.Transform.Position = _home;
        runner.Play(Host.Animation.ClipOf("idle"));
        (_runs, _next, _stands) = (false, Step.Progress?.current ?? 0, 0f);
        for (int i = 0; i < doors.Count; i++)
        {
            GiveBack(doors[i]);
            (doors[i].IsDone, doors[i].IsLying, doors[i].Bends, doors[i].Lies) = (i < _next, false, false, 0f);
            doors[i].letter!.Object.SetActive(false);
            doors[i].Spot!.Offer("");
        }
    }

    private bool IsNear(Vector3 place, float metres) => Player is { } player && Vector3.Distance(player.Transform.Position, place) < metres;

    private void SetOut()
    {
        _way.Clear();
        if (!_way.SetOut(_next < doors.Count ? doors[_next].letter!.Position : away!.Position))
        {
            Log.Warning($"[Courier] '{Name}' finds no way to door {_next + 1}.");
        }

        runner!.Play(Host.Animation.ClipOf("run"), 0.15f);
    }

    private void Go()
    {
        if (!_way.IsOver)
        {
            _way.Go(speed);
        }
        else if (_next < doors.Count)
        {
            _stands += Time.FrameTime;
            if (_stands >= Drops)
            {
                _stands = 0f;
                Drop(doors[_next++]);
                SetOut();
            }
        }
        else
        {
            runner!.Object.SetActive(IsNear(runner.Transform.Position, Gone) && runner.Object.ActiveSelf);
        }
    }

    private void Drop(CourierDoor door)
    {
        (door.IsLying, door.Lies) = (true, 0f);
        door.letter!.Object.SetActive(true);
        door.Spot!.Offer(prompt);
        _audio.PlaySFXAtPosition("Drop", door.letter.Position);
    }

    private void Read(CourierDoor door, int number)
    {
        bool isLate = door.Owned != null;
        GiveBack(door);
        (door.IsDone, door.IsLying) = (true, false);
        door.letter!.Object.SetActive(false);
        door.Spot!.Offer("");
        if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, picksUp, Bends);
        }

        _audio.PlaySFXAtPosition("PageTurn", door.letter.Position);
        if (isLate)
        {
            Say("back");
        }
        else
        {
            Say(number);
        }

        _isCaught = IsOver;
        if (_isCaught && Late == 0)
        {
            Say("caught");
        }

        Step.Count();
    }

    /// <summary>Its owner has empty hands again.</summary>
    private static void GiveBack(CourierDoor door)
    {
        if (door.Owned != null)
        {
            door.Owned.Object.Destroy();
            door.Owned = null;
            door.owner!.Play(door.rest);
        }
    }

    /// <summary>He sees it, bends down for it, and reads it to the whole alley.</summary>
    private void ComeOut(CourierDoor door, int number)
    {
        door.Lies += door.Bends || !IsNear(door.letter!.Position, SeesHimWithin) ? Time.FrameTime : Time.FrameTime / Hesitates;
        if (door.Lies >= comesAfter)
        {
            door.letter!.Object.SetActive(false);
            door.Owned = HeldThing.Give(door.owner!, letter);
            door.owner!.Play(Host.Animation.ClipOf("gesture_read"), 0.2f);
            door.Spot!.Offer(promptLate);
            Late++;
            if (flag.Length > 0)
            {
                _saves.SetGameFlag(flag, true);
            }

            Say($"late{number}");
        }
        else if (door.Lies >= comesAfter - Bends && !door.Bends)
        {
            door.Bends = true;
            door.owner!.Transform.Rotation = Maths.Look(Maths.Level(door.letter!.Position - door.owner.Transform.Position));
            door.owner.Play(Host.Animation.ClipOf("gesture_duck"), 0.2f);
        }
    }
}

/// <summary>A door that gets a letter.</summary>
public sealed class CourierDoor
{
    /// <summary>The letter where it will lie, and whoever it is for.</summary>
    [MustBeSet] public Transform? letter;
    [MustBeSet] public ClipPlayer? owner;
    public ClipTransition? rest;

    internal bool IsLying { get; set; }

    /// <summary>For so many seconds.</summary>
    internal float Lies { get; set; }

    internal bool IsDone { get; set; }

    internal bool Bends { get; set; }

    /// <summary>The letter in its owner's hands: he has been quicker than the player.</summary>
    internal HeldThing? Owned { get; set; }

    internal AskedSpot? Spot { get; set; }
}
