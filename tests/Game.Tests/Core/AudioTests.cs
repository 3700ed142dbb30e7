/*
 * Runs the AudioManager inside a deterministic Host and checks which sources play, which clip they
 * carry and how far they are in it. The constructor wires the manager, its two sources and a small
 * library; xUnit makes a new instance for each test, so no sound carries over. Frames moves time
 * on in hundredths of a second, and Playing and CountOf then read the outcome from the world.
 * Clips made by Clip last one second, so the frame counts decide whether an earlier sound is still
 * heard.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Save.Settings;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Core;

public sealed class AudioTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-audio-").FullName;
    private readonly Host _host;
    private readonly DialogueNotices _dialogue;
    private readonly AudioManager _audio;
    private readonly SoundClip _tune = Clip("tune");

    public AudioTests()
    {
        _host = new Host(new HostOptions { SavesFolder = _folder, ContentFolder = ContentFolder.Find(), IsDeterministic = true, Seed = 3 });
        new GameInstaller(_host).InstallBindings(_host.Services);
        _dialogue = _host.Services.Resolve<DialogueNotices>()!;
        // The object stays inactive until its sources, talk music and library are set;
        // SetActive(true) comes last, so that whatever activation starts finds them filled.
        SceneObject home = _host.World.Create("AudioManager", active: false);
        _audio = home.Add<AudioManager>();
        _audio.SfxSource = _host.World.Create("Sfx", home.Transform).Add<SoundSource>();
        _audio.MusicSource = _host.World.Create("Music", home.Transform).Add<SoundSource>();
        _audio.MusicSource.Bus = SoundBus.Music;
        _audio.dialogueMusic = Clip("talk");
        // The library holds the awkward cases on purpose: a second "Punch" without recordings, a
        // "Step" with a minimum gap of 0.1 s, and entries that have a name but no clip.
        _audio.soundLibrary = new SoundLibrary
        {
            AudioItems =
            [
                new AudioItem { name = "Punch", clip = [Clip("p1"), Clip("p2"), Clip("p3")] },
                new AudioItem { name = "Punch", clip = [] },
                new AudioItem { name = "Step", MinTimeBetweenCall = 0.1f, clip = [Clip("s")] },
                new AudioItem { name = "Empty" },
                new AudioItem { name = "BossBGM", volume = 0.5f, clip = [Clip("boss")] },
                new AudioItem { name = "EmptyBGM" },
            ],
        };
        home.SetActive(true);
    }

    public void Dispose()
    {
        // The host has the folder as its saves folder, so it is shut down before the folder is
        // deleted.
        _host.Dispose();
        Directory.Delete(_folder, true);
    }

    /// <summary>
    /// As many samples as the rate has per second, in one channel, make a clip of exactly one
    /// second, or 100 steps of Frames.
    /// </summary>
    private static MemoryClip Clip(string name) => new(name, SoundFormat.Rate, 1, [.. Enumerable.Repeat((short)1000, SoundFormat.Rate)]);

    private void Frames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            _host.Frame(0.01);
        }
    }

    /// <summary>
    /// Takes in music sources as well as effects, so an empty result means complete silence.
    /// </summary>
    private SoundSource[] Playing()
    {
        var all = new List<SoundSource>();
        _host.World.FindAll(all);
        return [.. all.Where(source => source.IsPlaying)];
    }

    /// <summary>
    /// Counts by the name of the source, which is the library name such as "Punch"; the recording
    /// that was picked is under Clip.Name, such as "p2".
    /// </summary>
    private int CountOf(string name) => Playing().Count(source => source.Name == name);

    [Fact]
    public void SeventeenSoundsShareSixteenSources()
    {
        Transform place = _host.World.Create("Fighter").Transform;
        // One step and 15 punches fill all 16 sources. The next punch has to take the one that has
        // played longest, the step, which turns the counts from (1, 15) into (0, 16).
        _audio.PlaySFXAtPosition("Step", Vector3.UnitX, place);
        for (int i = 0; i < 15; i++)
        {
            _audio.PlaySFXAtPosition("Punch", new Vector3(i, 0f, 0f));
        }

        Assert.Equal((1, 15), (CountOf("Step"), CountOf("Punch")));
        Assert.Equal(Vector3.UnitX, Playing().Single(source => source.Name == "Step").Transform.Position);
        _audio.PlaySFXAtPosition("Punch", Vector3.Zero);
        Assert.Equal((0, 16), (CountOf("Step"), CountOf("Punch")));

        // A source that went with its fighter is made anew.
        _audio.PlaySFXAtPosition("Punch", Vector3.Zero, place);
        // Destroying the fighter takes along the source that hung on it. The 1.2 s that follow let
        // the one-second clips run out, so 16 new punches can only be counted if the lost source
        // is replaced.
        place.Object.Destroy();
        Frames(120);
        for (int i = 0; i < 16; i++)
        {
            _audio.PlaySFXAtPosition("Punch", Vector3.Zero);
        }

        Assert.Equal(16, CountOf("Punch"));
    }

    [Fact]
    public void SoundsThatComeTooSoonAreDropped()
    {
        _audio.PlaySFXAtPosition("Step", Vector3.Zero);
        // 0.05 s is under the 0.1 s gap, so the second step is dropped although its place and
        // owner differ. Six more frames make 0.11 s since the first, which still sounds, hence
        // two.
        Frames(5);
        _audio.PlaySFXAtPosition("Step", Vector3.One, _host.World.Create("Other").Transform);
        Assert.Equal(1, CountOf("Step"));
        Frames(6);
        _audio.PlaySFXAtPosition("Step", Vector3.Zero);
        Assert.Equal(2, CountOf("Step"));
    }

    [Fact]
    public void AnOwnerHasOneExclusiveSoundAtATime()
    {
        Transform owner = _host.World.Create("Enemy").Transform;
        _audio.PlayExclusiveSFXAtPosition("Punch", Vector3.Zero, owner);
        SoundSource first = Playing().Single();
        // After half a second the one-second clip is still playing, so the repeated call must
        // leave the same source alone and start no other.
        Frames(50);
        _audio.PlayExclusiveSFXAtPosition("Punch", Vector3.Zero, owner);
        Assert.Same(first, Playing().Single());
        _audio.StopExclusiveSFX(owner);
        Assert.Empty(Playing());
        // A stopped source goes back under the manager; left under its owner, it would be
        // destroyed along with it.
        Assert.Same(_audio.Transform, first.Transform.Parent);

        // Taken for another sound, a source is nobody's own any more.
        _audio.PlayExclusiveSFXAtPosition("Punch", Vector3.Zero, owner);
        for (int i = 0; i < 16; i++)
        {
            _audio.PlaySFXAtPosition("Punch", Vector3.Zero);
        }

        // The 16 punches have also taken the source the owner had. Stopping the owner's sound must
        // now do nothing, or a punch that is not his would fall silent and 15 would be left.
        _audio.StopExclusiveSFX(owner);
        Assert.Equal(16, CountOf("Punch"));
    }

    [Fact]
    public void MusicWaitsForTheEndOfAConversation()
    {
        _audio.PlayMusic(_tune);
        _dialogue.NotifyStarted();
        Assert.Equal("talk", _audio.GetCurrentMusic()!.Name);
        // Music asked for during a talk is only remembered: "talk" goes on, and the end of the
        // talk brings "boss" at the 0.5 of its library entry.
        _audio.PlayMusic("BossBGM");
        Assert.Equal("talk", _audio.GetCurrentMusic()!.Name);
        _dialogue.NotifyFinished();
        Assert.Equal(("boss", 0.5f, true), (_audio.GetCurrentMusic()!.Name, _audio.MusicSource!.Volume, _audio.IsMusicPlaying()));

        _dialogue.NotifyStarted();
        // Stopping during a talk clears what would come back after it, so a pause in the talk ends
        // in silence.
        _audio.StopMusic();
        _dialogue.NotifyPaused();
        Assert.False(_audio.IsMusicPlaying());
    }

    [Fact]
    public void MusicThatBeganWhileItWasOffIsHeardOnceItIsOn()
    {
        SettingManager settings = _host.Services.Resolve<SettingManager>()!;
        // Music has to start even at volume 0; otherwise nothing would be there to hear when the
        // setting goes up. One second later the source has the entry's own 0.5.
        settings.MusicVolume = 0f;
        _audio.PlayMusic("BossBGM");
        settings.MusicVolume = 1f;
        Frames(100);
        Assert.Equal(0.5f, _audio.MusicSource!.Volume);
    }

    [Fact]
    public void APlacesMusicGoesOnWhereItWasLeft()
    {
        // A minute of silence is long enough that the street cannot reach its end within this
        // test.
        var street = new MemoryClip("street", SoundFormat.Rate, 1, new short[SoundFormat.Rate * 60]);
        _audio.PlayMusic(street);
        Frames(500);
        // Asking for the music that is already playing does not begin it again, and stopping keeps
        // its place: 500 frames are 5 s, and it resumes there.
        _audio.PlayMusic(street);
        _audio.StopMusic();
        _audio.PlayMusic(street);
        Frames(1);
        Assert.InRange(_audio.MusicSource!.Frame / SoundFormat.Rate, 5.0, 5.1);

        // One gives way to the other over a second; a fight begins with its first bar.
        for (int i = 0; i < 2; i++)
        {
            _audio.PlayMusic("BossBGM");
            Frames(50);
            Assert.Equal(["boss", "street"], Playing().Select(source => source.Clip!.Name).Order());
            // This holds in both rounds, so the fight music starts from the beginning the second
            // time too, while the street resumes.
            Assert.InRange(_audio.MusicSource!.Frame / SoundFormat.Rate, 0.4, 0.6);
            Frames(150);
            Assert.Equal("boss", Playing().Single().Clip!.Name);
            _audio.PlayMusic(street);
            Frames(100);
        }

        // To the first 5 s each round adds up to one second of fading out and one after the
        // return, about 9 s in all. A street that began anew would stand at 1 s.
        Assert.InRange(_audio.MusicSource!.Frame / SoundFormat.Rate, 8.0, 9.1);
        Assert.Equal(1f, _audio.MusicSource.Volume, 0.01f);
    }

    [Fact]
    public void BetweenTwoTimesOfItsMusicAPlaceIsHeardAlone()
    {
        var street = new MemoryClip("street", SoundFormat.Rate, 1, new short[SoundFormat.Rate * 20]);
        List<double> begins = [];
        // Only a start at frame 0 counts as a beginning; music resumed in the middle does not.
        _host.Sound.Mixer.Started = sound => begins.AddRange(sound is { Clip.Name: "street", Frame: 0.0 } ? [_host.Sound.Clock] : []);
        _audio.PlayMusic(street);
        // At 17 of 20 seconds the street is already fading towards its end, and at 21 it is silent
        // and the place rests.
        Play(17.0);
        Assert.InRange(_audio.MusicSource!.Volume, 0.2f, 0.6f);
        Play(4.0);
        Assert.Empty(Playing());

        // Neither who leaves for a moment nor a talk brings it back before its time.
        _audio.PlayMusic(_tune, rests: false);
        Play(5.0);
        Assert.Equal("tune", _audio.GetCurrentMusic()!.Name);
        _audio.PlayMusic(street);
        _dialogue.NotifyStarted();
        _dialogue.NotifyFinished();
        Play(5.0);
        Assert.Empty(Playing());
        Play(600.0);
        // One beginning is the first call, the other comes by itself after the rest. Later ones
        // are left out, as the clock has run past 600 s by now.
        Assert.Equal(2, begins.Count(static begin => begin < 600.0));

        void Play(double seconds)
        {
            // Runs by the clock of the sound rather than by a number of frames, because the
            // lengths tested here are those of the music.
            for (double end = _host.Sound.Clock + seconds; _host.Sound.Clock < end;)
            {
                _host.Frame(0.05);
            }
        }
    }

    [Fact]
    public void WhatTwoAskForAtOnceIsHeardOnceAndNothingTwiceRunning()
    {
        List<string> heard = [];
        _host.Sound.Mixer.Started = sound => heard.Add(sound.Clip.Name);
        _audio.PlaySFX("Step");
        _audio.PlaySFX("Step");
        // Two calls in one frame give one sound. 0.06 s later PlaySFX is heard again, although
        // PlaySFXAtPosition holds the same "Step" back for 0.1 s.
        Frames(6);
        _audio.PlaySFX("Step");
        Assert.Equal(["s", "s"], heard);
        heard.Clear();
        for (int i = 0; i < 200; i++)
        {
            _audio.PlaySFXAtPosition("Punch", Vector3.Zero);
            Frames(6);
        }

        // No recording may follow itself, and all three must turn up in 200 punches; the second,
        // empty "Punch" entry must therefore not displace the first.
        Assert.DoesNotContain(heard.Zip(heard.Skip(1)), static pair => pair.First == pair.Second);
        Assert.Equal(3, heard.Distinct().Count());
    }

    [Fact]
    public void WhatIsMissingIsToldOnceAndSilent()
    {
        // "Empty" is in the library without clips and "Nothing" is not there at all. Both come
        // twice and through every way of playing, yet each may be told only once, and missing
        // music adds no line above Info.
        foreach (string name in new[] { "Empty", "Nothing", "Empty", "Nothing" })
        {
            _audio.PlaySFX(name);
            _audio.PlaySFXAtPosition(name, Vector3.Zero);
            _audio.PlayExclusiveSFXAtPosition(name, Vector3.Zero, _audio.Transform);
            _audio.PlayMusic(name + "BGM");
            Frames(3);
        }

        Assert.Empty(Playing());
        Assert.Equal(["no sfx found with name: Empty", "no sfx found with name: Nothing"],
            _host.Log.Lines.Where(line => line.Level != LogLevel.Info).Select(line => line.Text));
    }
}
