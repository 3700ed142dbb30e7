/*
 * Plays the player among things he can use: bells, seats, a hidden object, slopes, stairs, a crate
 * and planks that sound. Hang makes a Bell that counts how often it was rung, so the tests tell by
 * the counts whom a press of E has reached. The place, the way he looks, earlier presses and time
 * since then decide that, and therefore the waits between presses are part of what is tested. Each
 * case has a PlayerCourse of its own, where the local helpers move him and report.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Places;
using Corvane.Game.Player;
using Corvane.Game.Tests.Save;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Player;

/// <summary>What the body does with the places and things around it.</summary>
public sealed class PlaceTests : IDisposable
{
    private readonly PlayerCourse _course = new();

    public void Dispose() => _course.Dispose();

    [Fact]
    public void TheInteractKeyServesEveryCharacterWhoTakesTheOthersPlace()
    {
        Bell bell = Hang("Bell", Vector3.Zero);
        // A press this soon after the bell was hung rings nothing. The other tests therefore wait
        // 0.6 s or more after placing something before they press E.
        _course.Wait(0.15f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(0, bell.Rung);
        _course.Wait(0.3f);
        for (int i = 1; i <= 10; i++)
        {
            // A new character takes the place of the old one without walking in from outside, and
            // the bell must answer him all the same: one ring for each of the ten.
            _course.Spawn(_course.Body.Position);
            _course.Wait(0.2f);
            _course.Hold(Key.E, 0.05f);
            _course.Wait(0.05f);
            Assert.Equal(i, bell.Rung);
        }

        _course.Body.Position = new Vector3(10f, 0f, 0f);
        _course.Wait(0.2f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(10, bell.Rung);
    }

    [Fact]
    public void OfPlacesThatOverlapOneIsOfferedAndNoPromptStays()
    {
        var screens = new HeardDialogs(_course.Host.Texts);
        _course.Host.Services.Resolve<UIRegistry>()!.RegisterImplementation(screens);
        ICombatModeService fights = _course.Host.Services.Resolve<ICombatModeService>()!;
        (Bell small, Bell large) = (Hang("small", new Vector3(20f, 0f, 0f)), Hang("large", new Vector3(22f, 0f, 0f)));
        // The boxes are 3 m wide: the small one spans x = 18.5 to 21.5 and the large one 20.5 to
        // 23.5. So 19 lies only in the small one, 10 in neither, and 21 in both, where the yaw
        // decides: 90 looks to the large one, 270 to the small.
        _course.Wait(0.6f);
        Assert.Equal("", Stand(10f));
        Assert.Equal("small", Stand(19f));
        Assert.Equal("large", Stand(21f, 90f));
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((0, 1), (small.Rung, large.Rung));
        Assert.Equal("small", Stand(21f, 270f));

        // Who waits for what he carries is meant also behind his back.
        large.Waits = true;
        Assert.Equal("large", Stand(21f, 270f));
        large.Waits = false;
        Assert.Equal("small", Stand(19f));
        // What it returns doesn't matter here. He has to stand where the large one is offered when
        // it vanishes, and the small one must then be offered without his moving.
        Stand(21f, 90f);
        large.Object.SetActive(false);
        _course.Wait(0.1f);
        Assert.Equal("small", screens.Prompt);

        // Nothing is offered in a fight. Where nobody is left to hit the key lowers the fists, and one needn't walk away and come again.
        var fight = new StagedFight { State = CombatModeState.InCombat, IsForced = true };
        _course.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        // While the fight is forced, E does nothing. Once it isn't, the first press only ends the
        // fight: the bell stays at 0 and its prompt comes back.
        _course.Wait(0.1f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(("", 0), (screens.Prompt, small.Rung));
        fight.IsForced = false;
        _course.Hold(Key.E, 0.05f);
        _course.Wait(0.1f);
        Assert.Equal((CombatModeState.Normal, "small", 0), (fights.GetCurrentCombatState(), screens.Prompt, small.Rung));

        _course.Spawn(new Vector3(19f, 0f, 0f));
        _course.Wait(0.1f);
        Assert.Equal("small", screens.Prompt);
        // A prompt must go with the character it was made for, even though the bell is still
        // there.
        _course.Player.Object.Destroy();
        _course.Wait(0.1f);
        Assert.Equal("", screens.Prompt);
        _course.Spawn(Vector3.Zero);

        // Puts him on the line of the bells with the given yaw, waits until the offer has been
        // renewed and returns the prompt shown, which is empty when there is none.
        string Stand(float x, float yaw = 0f)
        {
            _course.Player.Teleport(new Vector3(x, 0f, 0f), Maths.Turn(yaw));
            _course.Wait(0.1f);
            return screens.Prompt;
        }
    }

    /// <summary>What he hammers the key for is over: the same burst doesn't open what lies beside it.</summary>
    [Fact]
    public void WhoeverHammersTheKeyStartsNothingElseWithIt()
    {
        (Bell work, Bell other) = (Hang("work", new Vector3(20f, 0f, 1.2f)), Hang("other", new Vector3(20.9f, 0f, 1.2f)));
        // He stands within both boxes and looks straight at the work; the other lies 0.9 m aside.
        _course.Player.Teleport(new Vector3(20f, 0f, 0f), Quaternion.Identity);
        _course.Wait(1f);
        for (int press = 0; press < 5; press++)
        {
            _course.Hold(Key.E, 0.05f);
            _course.Wait(0.2f);
            // The work vanishes after the second press. The other three follow at intervals of
            // about 0.25 s and must ring nothing; only after a pause of 0.6 s does the key reach
            // the other one.
            if (press == 1)
            {
                work.Object.SetActive(false);
            }
        }

        Assert.Equal((2, 0), (work.Rung, other.Rung));
        _course.Wait(0.6f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(1, other.Rung);
    }

    /// <summary>A ladder that is to be shaken three times stands beside a letter box: who shakes it once more, however slowly, writes no letter by it. What one has used only once keeps him from nothing.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 0)]
    public void WhoeverHasWorkedAtSomethingOpensNothingBesideIt(int presses, int opened)
    {
        (Bell work, Bell screen) = (Hang("work", new Vector3(20f, 0f, 1.2f)), Hang("screen", new Vector3(20.9f, 0f, 1.2f)));
        screen.IsScreen = true;
        _course.Player.Teleport(new Vector3(20f, 0f, 0f), Quaternion.Identity);
        _course.Wait(1f);
        for (int press = 0; press < presses; press++)
        {
            // Two seconds between presses are no hammering, so what holds the next press back here
            // is that he has rung the same thing twice.
            _course.Wait(2f);
            _course.Hold(Key.E, 0.05f);
        }

        work.Object.SetActive(false);
        // The pause is longer than the 0.6 s that ends a burst. After one press the screen opens
        // now; after two it stays shut, and opens only when five more seconds have passed.
        _course.Wait(1.5f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((presses, opened), (work.Rung, screen.Rung));
        _course.Wait(5f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(opened + 1, screen.Rung);
    }

    /// <summary>Nobody sees in no time that something else has the key now; whoever has asked one asks the next once he turns to him.</summary>
    [Fact]
    public void WhoeverStandsStillMeansWhatHeHasSeen()
    {
        (Bell seen, Bell other) = (Hang("seen", new Vector3(20f, 0f, 1.2f)), Hang("other", new Vector3(20.5f, 0f, 1.2f)));
        _course.Player.Teleport(new Vector3(20f, 0f, 0f), Quaternion.Identity);
        _course.Wait(1f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((1, 0), (seen.Rung, other.Rung));
        // The other one now comes first, though he looks at the one seen. A press 0.05 s later
        // still goes to what he had before him, and one after another 0.6 s goes to the new one.
        other.Waits = true;
        _course.Wait(0.05f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((2, 0), (seen.Rung, other.Rung));
        _course.Wait(0.6f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((2, 1), (seen.Rung, other.Rung));

        other.Waits = false;
        // Both are for talking now, and nothing is awaited. The one asked last answers again,
        // though the other is straight ahead. When it is gone, the press reaches nobody until he
        // has turned, here by 30 degrees.
        seen.interactionType = other.interactionType = InteractionType.DIALOGUE;
        _course.Wait(0.6f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((2, 2), (seen.Rung, other.Rung));
        other.Object.SetActive(false);
        _course.Wait(0.6f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(2, seen.Rung);
        _course.Player.Teleport(new Vector3(20f, 0f, 0f), Maths.Turn(30f));
        _course.Wait(0.6f);
        _course.Hold(Key.E, 0.05f);
        Assert.Equal(3, seen.Rung);
    }

    [Fact]
    public void WhoeverStopsAStepBeforeSomethingHasArrived()
    {
        // The box of the bell begins at z = 18.5. At 17.4 he stands 1.1 m before it and is still
        // served with a yaw of 20 degrees, but not with 90, nor from 14.6.
        Bell bell = Hang("Bell", new Vector3(0f, 0f, 20f));
        _course.Wait(0.6f);
        Assert.True(IsServed(17.4f, 20f));
        _course.Player.Teleport(new Vector3(0f, 0f, 17.4f), Maths.Turn(90f));
        _course.Wait(0.1f);
        Assert.False(bell.IsPlayerInRange, "looks elsewhere");
        Assert.False(IsServed(14.6f, 0f), "some steps too far away");

        // Whoever runs past isn't asked, and whoever is a step nearer to something else means that.
        _course.Player.Teleport(new Vector3(0f, 0f, 14f), Quaternion.Identity);
        _course.Hold(Key.W);
        // The run ends still before the box, so he passes through the stretch where somebody
        // standing would be served, and is looked at in each frame.
        while (_course.Body.Position.Z < 17.8f)
        {
            _course.Frame();
            Assert.False(bell.IsPlayerInRange);
        }

        _course.Release(Key.W);
        // This box begins at z = 16.7, so at 17.4 he is inside it, while he is only near the first
        // bell. The press must go to this one alone.
        Bell nearer = Hang("nearer", new Vector3(0f, 0f, 18.2f));
        _course.Wait(0.6f);
        int rung = bell.Rung;
        Assert.False(IsServed(17.4f, 0f));
        Assert.Equal((rung, 1), (bell.Rung, nearer.Rung));
        nearer.Object.Destroy();

        // The wall stands between him and the box at 18.5. The nearer bell is gone by now, so
        // nothing but the wall can keep the press from the first.
        _course.Box(new Vector3(0f, 1f, 18f), new Vector3(4f, 2f, 0.2f));
        Assert.False(IsServed(17.4f, 0f), "behind a wall");

        // Tells whether one press reaches the bell, by comparing its count before and after. Each
        // call rings it if he is served, so totals depend on the calls before.
        bool IsServed(float z, float yaw)
        {
            int before = bell.Rung;
            _course.Player.Teleport(new Vector3(0f, 0f, z), Maths.Turn(yaw));
            _course.Wait(0.1f);
            _course.Hold(Key.E, 0.05f);
            return bell.Rung > before;
        }
    }

    [Fact]
    public void WhatIsHiddenOpensOnce()
    {
        SceneObject closed = _course.Host.World.Create("closed"), open = _course.Host.World.Create("open");
        // The two pictures are handed over by the callback while the object is being made, so that
        // it has them when it is placed.
        HiddenObjectInteractable mask = Interactable.Place<HiddenObjectInteractable>(_course.Host.World.Active, "Mask", Vector3.Zero, 0f, made => (made.closedVisual, made.openVisual) = (closed, open));
        _course.Wait(0.7f);
        Assert.Equal((true, true, false), (mask.IsPlayerInRange, closed.IsActive, open.IsActive));
        _course.Hold(Key.E, 0.05f);
        Assert.Equal((false, false, true), (mask.IsPlayerInRange, closed.IsActive, open.IsActive));
        // Leaving and coming back gives a place a new chance to offer itself; one that has been
        // opened must not take it.
        _course.Player.Teleport(new Vector3(10f, 0f, 0f), Quaternion.Identity);
        _course.Wait(0.1f);
        _course.Player.Teleport(Vector3.Zero, Quaternion.Identity);
        _course.Wait(0.2f);
        Assert.False(mask.IsPlayerInRange);
    }

    [Fact]
    public void StepsSoundLikeTheGroundUnderThem()
    {
        // Only wood still sounds, so nothing may be heard before the planks begin.
        _course.Player.Config.FootstepAudioClips.Clear();
        _course.Player.Config.FootstepsOn.Remove(GroundKind.Tiles);
        // The planks begin at z = 10 and are 0.1 high. The first 1.5 s of running must end before
        // them, and the two seconds after that lead onto them.
        _course.Box(new Vector3(0f, 0.05f, 30f), new Vector3(10f, 0.1f, 40f)).Get<BoxCollider>()!.Ground = GroundKind.Wood;
        float loudest = 0f;
        // Hears what the mixer puts out and keeps the largest sample. It is never set back, so the
        // silence asserted first is what makes the later loudness come from the planks.
        _course.Host.Sound.Mixer.Recorder = stereo =>
        {
            foreach (float sample in stereo)
            {
                loudest = MathF.Max(loudest, MathF.Abs(sample));
            }
        };
        _course.Hold(Key.W, 1.5f);
        Assert.Equal(0f, loudest, 0.001f);
        _course.Hold(Key.W, 2f);
        Assert.InRange(loudest, 0.005f, 1f);
    }

    private sealed class Ride : IMotorcycleService
    {
        public bool IsMounted { get; set; }

        public Vector3? Beside => null;
    }

    [Fact]
    public void WhoCannotWalkLooksAroundOnlyWhileHeSitsOrRides()
    {
        var ride = new Ride();
        // The ride is bound before the spawn, so that a character who looks for it at his start
        // finds it.
        _course.Host.Services.Bind<IMotorcycleService>(ride);
        _course.Spawn(Vector3.Zero);
        _course.Wait(0.6f);
        // The result of this first look is thrown away; only the ones after it are measured.
        Look();
        Assert.True(Look() > 1f, "on foot");
        _course.Player.SetMovementEnabled(false);
        Assert.Equal(0f, Look());
        ride.IsMounted = true;
        Assert.True(Look() > 1f, "riding");
        ride.IsMounted = false;
        _course.Player.SitOnChairImmediate(Seat.Place(_course.Host.World.Active, new Vector3(0f, 0f, 3f), 180f).Transform);
        Assert.True(Look() > 1f, "sitting");

        // Moves the mouse by the same amount each time and returns how far the yaw of the camera
        // went. Zero means that the mouse was ignored.
        float Look()
        {
            PlayerCameraController camera = _course.Player.Get<PlayerCameraController>()!;
            float before = camera.GetYaw();
            _course.Host.Devices.MoveMouse(new Vector2(500f, 0f));
            _course.Wait(0.1f);
            return camera.GetYaw() - before;
        }
    }

    [Fact]
    public void OneSitsDownAndEverybodyWhoAskedToGetUpHearsOfIt()
    {
        Seat seat = Seat.Place(_course.Host.World.Active, new Vector3(0f, 0f, 3f), 180f);
        int seated = 0, risen = 0;
        _course.Player.SitOnChair(seat.Transform, () => seated++);
        _course.Wait(5f);
        Assert.Equal((1, true, false), (seated, _course.Player.IsSitting, _course.Player.IsMovementEnabled));
        Assert.True(Vector3.Distance(seat.Transform.Position, _course.Body.Position) < 0.02f);
        for (int i = 1; i <= 2; i++)
        {
            // The second request comes while he is already getting up. Both callbacks must be
            // called once, which makes two after the first round and four after the second.
            _course.Player.StandUp(() => risen++);
            _course.Player.StandUp(() => risen++);
            _course.Wait(2f);
            Assert.Equal((2 * i, false, true), (risen, _course.Player.IsSitting, _course.Player.IsMovementEnabled));
            // He is seated again for the next round, and after the last round for the footrest
            // below.
            _course.Player.SitOnChairImmediate(seat.Transform);
            _course.Wait(1f);
        }

        // A rest for his feet doesn't push him off the chair.
        _course.Box(seat.Transform.Position + Vector3.UnitY * 0.2f, new Vector3(0.6f, 0.4f, 0.6f));
        _course.Wait(1f);
        Assert.True(Vector3.Distance(seat.Transform.Position, _course.Body.Position) < 0.02f);
    }

    /// <summary>He has his back to the bench then, and perhaps a friend before him: the prompt still says "Sit down".</summary>
    [Fact]
    public void WhoeverHasJustGotUpCanSitDownAgainBeforeAFriend()
    {
        Seat.Place(_course.Host.World.Active, new Vector3(0f, 0f, 1f), 0f);
        Friend friend = Interactable.Place<Friend>(_course.Host.World.Active, "Friend", new Vector3(0f, 0f, 2.2f), 180f);
        _course.Wait(0.7f);
        // The same key seats him, raises him and seats him again. The friend has a reply ready
        // before him the whole time and must not get the key once.
        foreach (bool sits in (bool[])[true, false, true])
        {
            _course.Hold(Key.E, 0.05f);
            _course.Wait(5f);
            Assert.Equal((sits, 0), (_course.Player.IsSitting, friend.Replies));
        }
    }

    [Fact]
    public void WhoeverWantsToWalkGetsUpFromHisBench()
    {
        Seat.Place(_course.Host.World.Active, new Vector3(0f, 0f, 1f), 0f);
        _course.Wait(0.7f);
        _course.Hold(Key.E, 0.05f);
        _course.Wait(5f);
        Assert.True(_course.Player.IsSitting);
        _course.Hold(Key.W, 3f);
        Assert.False(_course.Player.IsSitting);
    }

    [Fact]
    public void SteepSlopesAreRefusedAndStairsNeverLookLikeFalling()
    {
        // At 50 degrees the slope must not carry him: after three seconds against it he is still
        // under 0.3 m.
        _course.Box(new Vector3(0f, 2f, 8f), new Vector3(8f, 0.4f, 8f), Maths.Turn(0f, -50f));
        _course.Hold(Key.W, 3f);
        Assert.True(_course.Body.Position.Y < 0.3f, $"{_course.Body.Position}");

        _course.Player.Teleport(new Vector3(30f, 0f, 0f), Quaternion.Identity);
        for (int i = 1; i <= 12; i++)
        {
            // Each block is 0.17 higher and begins 0.3 m further on than the last, from z = 2.3 to
            // 5.6. They are 20 m long and lie within each other, so the top is a landing at 2.04.
            _course.Box(new Vector3(30f, i * 0.085f, 2f + i * 0.3f + 10f), new Vector3(4f, i * 0.17f, 20f));
        }

        _course.Player.Teleport(new Vector3(30f, 0f, 0.5f), Quaternion.Identity);
        _course.Wait(0.3f);
        int falls = 0;
        // He goes up with W and, without being put back, down again with S. The height shows that
        // he really took the stairs: above 1.9 after W, and not after S.
        foreach (Key key in new[] { Key.W, Key.S })
        {
            _course.Hold(key);
            for (int i = 0; i < 100; i++)
            {
                _course.Frame();
                // Every frame off the ground counts, since a single one would be enough to look
                // like a fall on the way down.
                falls += _course.Player.Grounded ? 0 : 1;
            }

            _course.Release(key);
            Assert.Equal(key == Key.W, _course.Body.Position.Y > 1.9f);
        }

        Assert.Equal(0, falls);
    }

    [Fact]
    public void ALooseCrateSlidesAwayAndAPressedKeyShowsAtOnce()
    {
        // The crate is half a metre wide and starts 1 cm above the ground.
        SceneObject crate = _course.Box(new Vector3(0f, 0.26f, 1.5f), new Vector3(0.5f), layer: Layers.Prop);
        crate.Add<Body>().Mass = 8f;
        _course.Wait(0.6f);
        Vector3 start = _course.Body.Position;
        _course.Hold(Key.W);
        // Two frames after the key went down he must have moved more than 5 mm, so the start may
        // not wait for a clip.
        _course.Frame();
        _course.Frame();
        Assert.True(Vector3.Distance(start, _course.Body.Position) > 0.005f);
        _course.Wait(1.5f);
        Assert.True(crate.Transform.Position.Z > 2.5f, $"{crate.Transform.Position}");
    }

    private Bell Hang(string name, Vector3 place)
    {
        // It is made inactive and switched on last, so the box, the mask and the name are set
        // before the bell wakes. The box is 3 m wide around the place and so reaches 1.5 m to each
        // side.
        SceneObject spot = _course.Host.World.Create(name, active: false);
        spot.Layer = Layers.Trigger;
        spot.Transform.Position = place;
        BoxCollider box = spot.Add<BoxCollider>();
        box.IsVolume = true;
        // One bit for each layer: the volume heeds visitors on the player's layer only.
        box.VisitorMask = 1 << Layers.Player;
        box.Size = new Vector3(3f);
        Bell bell = spot.Add<Bell>();
        bell.objName = name;
        spot.SetActive(true);
        return bell;
    }

    /// <summary>Somebody with whom there is nothing to be done just now, and who has a word for everybody.</summary>
    private sealed class Friend : Interactable
    {
        public int Replies { get; private set; }

        protected override void OnWake() => interactionType = InteractionType.DIALOGUE;

        protected override bool IsOpen() => false;

        protected override bool Act() => false;

        /// <summary>
        /// Counts the call and says yes, as the count is above zero by then. The tests read from it
        /// whether a press was spent on him.
        /// </summary>
        internal override bool Reply() => ++Replies > 0;
    }

    private sealed class Bell : Interactable
    {
        public int Rung { get; private set; }

        public bool Waits { get; set; }

        public bool IsScreen { get; set; }

        /// <summary>
        /// These two hand on what a test has set, so one class can play a bell, a screen and
        /// something that is waited for, even in the middle of a test.
        /// </summary>
        internal override bool IsPastime => IsScreen;

        internal override bool IsAwaited => Waits;

        protected override bool Act()
        {
            Rung++;
            return true;
        }
    }
}
